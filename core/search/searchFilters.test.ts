import { expect, test } from 'vitest'
import { emptySearchFilters, savedDateBounds, savedDateLabel } from './searchFilters'

const ZONE = 'Europe/Berlin'
/** The day after the clocks went forward. */
const NOW = '2026-03-30T10:00:00Z'

test.each([
  ['Any time', { date: 'any' }, []],
  ['Today', { date: 'today' }, ['2026-03-29T22:00', '2026-03-30T22:00']],
  ['Last 7 days', { date: 'week' }, ['2026-03-23T23:00', '2026-03-30T22:00']],
  [
    '2026-03-29 – 2026-03-29',
    { date: 'custom', startDay: '2026-03-29', endDay: '2026-03-29' },
    ['2026-03-28T23:00', '2026-03-29T22:00'],
  ],
] as const)('finds when “%s” begins and ends', (label, choice, times) => {
  const filters = { ...emptySearchFilters(), ...choice }
  expect(savedDateLabel(filters)).toBe(label)
  const bounds = savedDateBounds(filters, NOW, ZONE) ?? expect.unreachable()
  expect(Object.values(bounds).map((time) => time.slice(0, 16))).toEqual(times)
})

test.each([
  ['has no end', '2026-03-29 – End', undefined],
  ['ends before it begins', '2026-03-29 – 2026-03-28', '2026-03-28'],
])('refuses a range that %s', (_what, label, endDay) => {
  const range = { date: 'custom', startDay: '2026-03-29', endDay } as const
  const filters = { ...emptySearchFilters(), ...range }
  expect(savedDateLabel(filters)).toBe(label)
  expect(savedDateBounds(filters, NOW, ZONE)).toBeNull()
})
