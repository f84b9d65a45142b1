import { expect, test } from 'vitest'
import { emptySearchFilters, savedDateBounds, savedDateLabel } from './searchFilters'

const ZONE = 'Europe/Berlin'
/** The day after the clocks went forward. */
const NOW = '2026-03-30T10:00:00Z'

test.each([
  [{ date: 'any' }, 'Any time', {}],
  [{ date: 'today' }, 'Today', ['2026-03-29T22:00', '2026-03-30T22:00']],
  [{ date: 'week' }, 'Last 7 days', ['2026-03-23T23:00', '2026-03-30T22:00']],
  [
    { date: 'custom', startDay: '2026-03-29', endDay: '2026-03-29' },
    '2026-03-29 – 2026-03-29',
    ['2026-03-28T23:00', '2026-03-29T22:00'],
  ],
  [{ date: 'custom', startDay: '2026-03-29' }, '2026-03-29 – End', null],
  [
    { date: 'custom', startDay: '2026-03-29', endDay: '2026-03-28' },
    '2026-03-29 – 2026-03-28',
    null,
  ],
] as const)('filters by %j', (chosen, label, expected) => {
  const filters = { ...emptySearchFilters(), ...chosen }
  expect(savedDateLabel(filters)).toBe(label)
  const bounds = savedDateBounds(filters, NOW, ZONE)
  const times = bounds?.savedAfter && Object.values(bounds).map((time) => time.slice(0, 16))
  expect(times ?? bounds).toEqual(expected)
})
