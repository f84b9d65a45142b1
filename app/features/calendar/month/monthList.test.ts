import { expect, test } from 'vitest'
import {
  END_OF_LIST,
  monthAt,
  monthOfWeek,
  monthsAround,
  openingY,
  rowsBetween,
  sameDayOfMonth,
  spotAt,
  spotOfMonth,
  spotOfWeek,
  WEEK_COUNT,
  weekAt,
  weekOfDay,
  yOf,
} from './monthList'

const heights = { name: 40, week: 100 }

test.each([
  ['a February that fills four weeks', '2021-02-14', 4, 0],
  ['a month that begins on a Sunday', '2024-12-15', 6, 6],
  ['a month of five weeks', '2026-12-24', 5, 1],
])('lays out the weeks of %s', (_month, day, weeks, before) => {
  const month = monthOfWeek(weekOfDay(day))
  const first = spotOfMonth(month).weeks
  expect(spotOfMonth(month + 1).weeks - first).toBe(weeks)
  expect(weekAt(first).days.filter(({ inMonth }) => !inMonth)).toHaveLength(before)
  expect(weekAt(weekOfDay(day)).days.map((one) => one.day)).toContain(day)
})

test('finds a position in the list again after the height of the weeks has changed', () => {
  for (const y of [0, 20, 39, 41, 12_345.5, 400_000, yOf(END_OF_LIST, heights) - 1]) {
    const spot = spotAt(y, heights)
    expect(yOf(spot, heights)).toBeCloseTo(y, 5)
    const zoomed = { ...heights, week: 250 }
    expect(spotAt(yOf(spot, zoomed), zoomed).weeks).toBeCloseTo(spot.weeks, 5)
  }
})

test('stops at the first and last weeks of the list', () => {
  expect(rowsBetween(-200, 10, heights)).toEqual({ first: 0, last: 0 })
  const end = yOf(END_OF_LIST, heights)
  expect(rowsBetween(end, end + 500, heights).last).toBe(WEEK_COUNT - 1)
  expect(weekAt(WEEK_COUNT - 1).days.map(({ day }) => day)).toContain('2073-06-30')
})

test.each([
  ['opens a day with its month at the top', '2026-12-24', 600, 0],
  [
    'on a short screen, scrolls further until the day’s whole week is visible',
    '2026-12-24',
    250,
    2,
  ],
])('%s', (_title, day, paneHeight, weeksAbove) => {
  const top = spotOfWeek(spotOfMonth(monthOfWeek(weekOfDay(day))).weeks)
  expect(openingY(day, heights, paneHeight)).toBe(yOf(top, heights) + weeksAbove * heights.week)
})

test('replaces the 31st with the last day of a shorter month', () => {
  expect(['2025-02', '2024-02', '2025-03'].map((month) => sameDayOfMonth(month, 31))).toEqual([
    '2025-02-28',
    '2024-02-29',
    '2025-03-31',
  ])
})

test('reads six months at once, so that scrolling from November to December reads nothing new', () => {
  const days = { from: '2026-08-31', to: '2027-02-28' }
  expect(['2026-11', '2026-12'].map(monthsAround)).toEqual([days, days])
  expect(monthsAround(monthAt(0)).from).toBe('1969-12-29')
})
