import { expect, test } from 'vitest'
import { dayAt, dayOfAddress, isAtStripEnd, pageOfDay, pagesAround, stripAround } from './dayStrip'

const today = '2026-03-10'

test.each([
  ['2026-02-28', '2026-02-28'],
  ['2026-02-30', today],
  ['x', today],
  [undefined, today],
  ['1969-12-31', today],
  ['2201-01-01', today],
])('the address %s opens the day %s', (address, day) => {
  expect(dayOfAddress(address, today)).toBe(day)
})

test.each([
  ['the calendar’s first day', '1970-01-01', ['1970-01-01', '1970-01-02']],
  ['the calendar’s last day', '2200-12-31', ['2200-12-30', '2200-12-31']],
  ['the day of a clock change', '2026-03-29', ['2026-03-28', '2026-03-29', '2026-03-30']],
])('finds %s and its neighbours', (_name, day, expected) => {
  const strip = stripAround(day)
  const page = pageOfDay(strip, day)
  expect(pagesAround(strip, page).map((one) => dayAt(strip, one))).toEqual(expected)
  expect(isAtStripEnd(strip, page)).toBe(false)
})

test('reports the end of a strip only if the calendar has more days beyond it', () => {
  const strip = stripAround('1970-01-20')
  expect(isAtStripEnd(strip, 0)).toBe(false)
  expect(isAtStripEnd(strip, strip.count - 1)).toBe(true)
})
