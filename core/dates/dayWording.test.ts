import { expect, test } from 'vitest'
import {
  capturedToken,
  clockRangeWording,
  clockToken,
  clockUntilWording,
  clockWording,
  dayKeyWording,
  dayMonthToken,
  dayValueWording,
  dayWording,
  doneWording,
  mastheadHeadline,
  monthAbbrev,
  spokenDayWording,
  timeWording,
  weekdayNumberWording,
} from './dayWording'

const NEW_YORK = 'America/New_York'
const TODAY = '2025-02-05'
// 8 in the evening of 5 February in New York.
const now = new Date('2025-02-06T01:00:00Z')

test.each([
  ['00:00', '12am'],
  ['09:05', '9:05am'],
  ['12:00', '12pm'],
  ['21:30', '9:30pm'],
])('writes the time %s as "%s"', (time, words) => {
  expect(clockWording(time)).toBe(words)
  expect(clockUntilWording(time)).toBe(`until ${words}`)
})

test.each([
  ['09:00', '11:00', '9–11am'],
  ['09:30', '10:15', '9:30–10:15am'],
  ['11:00', '13:00', '11am–1pm'],
  ['09:30', '09:30', '9:30am'],
])('writes the time from %s to %s as "%s"', (start, end, words) => {
  expect(clockRangeWording(start, end)).toBe(words)
})

test('writes only the start of an event without an end', () => {
  expect(clockRangeWording('09:00', null)).toBe('9am')
})

test('shows a stored midnight as no time, or as 12am where a time is needed', () => {
  const midnight = '2025-02-05T05:00:00.000000Z'
  expect(timeWording(midnight, NEW_YORK)).toBeNull()
  expect(clockToken(midnight, NEW_YORK)).toBe('12am')
  expect(timeWording(midnight, 'UTC')).toBe('5am')
  // In Havana, this day begins at 1am, because the clocks skip the hour after midnight.
  expect(timeWording('2027-03-14T05:00:00Z', 'America/Havana')).toBeNull()
  expect(timeWording('soon', 'UTC')).toBeNull()
})

test.each([
  [TODAY, 'Wed', 'Wed'],
  ['2025-01-30', 'Thu', 'Thu'],
  ['2025-01-29', '29 Jan', 'Wed 29 Jan'],
  ['2025-02-12', '12 Feb', 'Wed 12 Feb'],
  ['2023-01-05', '5 Jan 2023', 'Thu 5 Jan 2023'],
])('writes the day %s as "%s"', (key, words, withWeekday) => {
  expect(dayKeyWording(key, TODAY)).toBe(words)
  expect(dayKeyWording(key, TODAY, true)).toBe(withWeekday)
})

test('writes the day it was in the given time zone', () => {
  expect(dayWording('2025-01-30T04:59:00Z', now, NEW_YORK)).toBe('29 Jan')
  expect(doneWording('2025-02-05T05:00:00Z', now, NEW_YORK)).toBe('Done today')
  expect(doneWording('2025-02-05T04:59:00Z', now, NEW_YORK)).toBe('Done Tue')
  expect(doneWording('2023-01-05T12:00:00Z', now, NEW_YORK)).toBe('Done 5 Jan 2023')
  expect(doneWording(null, now, NEW_YORK)).toBe('Done')
  expect(doneWording('soon', now, NEW_YORK)).toBe('Done')
  expect(dayMonthToken('2025-01-01T04:59:00Z', now, NEW_YORK)).toBe('31 Dec 2024')
  expect(mastheadHeadline('2024-03-06T04:59:00Z', NEW_YORK)).toBe('Tuesday, Mar 5')
  expect(() => dayMonthToken('soon', now, NEW_YORK)).toThrow(RangeError)
})

test('writes a day in several forms, with its time if it has one', () => {
  expect(dayValueWording({ key: '2025-02-12', time: '09:00' }, TODAY)).toBe('Wed 12 Feb · 9am')
  expect(dayValueWording({ key: '2026-02-12', time: null }, TODAY)).toBe('Thu 12 Feb 2026')
  expect(dayValueWording(null, TODAY)).toBe('—')
  expect(dayValueWording({ key: 'soon', time: null }, TODAY, 'none')).toBe('none')
  expect(weekdayNumberWording({ key: '2025-02-12', time: '25:00' })).toBe('Wed 12')
  expect(spokenDayWording('2025-02-12', TODAY)).toBe('Wednesday 12 February')
  expect(spokenDayWording('1969-12-31', TODAY)).toBe('Wednesday 31 December 1969')
  expect(monthAbbrev('2025-09')).toBe('SEP')
})

test.each([
  ['2025-02-05T05:00:00Z', 'today'],
  ['2025-02-05T04:59:00Z', 'yesterday'],
  ['2025-02-03T12:00:00Z', '3 Feb'],
  ['2025-02-07T12:00:00Z', '7 Feb'],
  ['2024-03-03T12:00:00Z', '3 Mar 2024'],
])('writes the capture time %s as "%s"', (createdAt, words) => {
  expect(capturedToken(createdAt, now, NEW_YORK)).toBe(words)
})

test('writes nothing for a missing or impossible day or time', () => {
  for (const time of ['9:05', '24:00']) {
    expect(clockWording(time)).toBeNull()
    expect(clockUntilWording(time)).toBeNull()
  }
  expect(clockRangeWording('09:00', '25:00')).toBeNull()
  expect(clockRangeWording('25:00', '09:00')).toBeNull()
  expect(dayKeyWording('2025-02-30', TODAY)).toBeNull()
  expect(dayKeyWording('2025-02-30', TODAY, true)).toBeNull()
  expect(capturedToken(' ', now, NEW_YORK)).toBeNull()
  expect(capturedToken(null, now, NEW_YORK)).toBeNull()
})
