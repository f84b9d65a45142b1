import { expect, test, vi } from 'vitest'
import {
  addDays,
  formatDayKey,
  isDayKey,
  mondayOf,
  monthKeysOfYear,
  parseDayKey,
  shiftDay,
  shiftMonth,
} from './dayKeys'

test.each([
  ['2024-02-28', 2, '2024-03-01'],
  ['2024-01-01', -1, '2023-12-31'],
  ['2024-03-09', 2, '2024-03-11'],
  ['0002-12-31', 1, '0003-01-01'],
])('%s plus %i days is %s', (key, n, shifted) => {
  expect(shiftDay(key, n)).toBe(shifted)
  expect(formatDayKey(addDays(parseDayKey(key), n))).toBe(shifted)
})

test('adding days keeps the time of day and doesn’t change the given date', () => {
  const evening = new Date(2024, 2, 30, 21, 15)
  expect(addDays(evening, 1)).toEqual(new Date(2024, 2, 31, 21, 15))
  expect(evening.getDate()).toBe(30)
})

test('weeks begin on Monday', () => {
  expect(['2024-03-04', '2024-03-10', '2024-03-11'].map(mondayOf)).toEqual([
    '2024-03-04',
    '2024-03-04',
    '2024-03-11',
  ])
})

test('shifts months across the end of a year', () => {
  expect(shiftMonth('2024-01', -1)).toBe('2023-12')
  expect(shiftMonth('2024-11', 14)).toBe('2026-01')
  expect(monthKeysOfYear(2025)).toHaveLength(12)
  expect(monthKeysOfYear(2025).at(-1)).toBe('2025-12')
})

test.each([
  ['2024-02-29', true],
  ['2023-02-29', false],
  ['2024-02-30', false],
  ['2024-13-01', false],
  ['2024-2-3', false],
  [20240203, false],
])('isDayKey(%s) is %s', (value, valid) => {
  expect(isDayKey(value)).toBe(valid)
  vi.stubGlobal('Date', PhoneDate)
  expect(isDayKey(value)).toBe(valid)
  vi.unstubAllGlobals()
})

/** Parses dates like phones do: month 13 isn't an error, but January of the next year. */
class PhoneDate extends Date {
  constructor(value: number | string) {
    const [year = 0, month = 1, day] =
      typeof value === 'string' ? value.split(/\D/).map(Number) : []
    super(typeof value === 'string' ? Date.UTC(year, month - 1, day) : value)
  }
}
