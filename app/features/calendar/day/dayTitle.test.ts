import { expect, test } from 'vitest'
import { dayTitle, spokenDayTitle } from './dayTitle'

test.each([
  ['2026-03-10', '2026-03-10', 'Tuesday 10 | March', 'Tue 10 | Mar', 'Tuesday 10 March, today'],
  ['2027-03-01', '2026-03-10', 'Monday 1 | Mar 2027', 'Mon 1 | Mar 2027', 'Monday 1 March 2027'],
])('writes the title of %s, seen on %s', (day, today, long, short, spoken) => {
  const drawn = (isShort: boolean) => {
    const { date, month } = dayTitle(day, today, { short: isShort })
    return `${date} | ${month}`
  }
  expect([drawn(false), drawn(true), spokenDayTitle(day, today)]).toEqual([long, short, spoken])
})
