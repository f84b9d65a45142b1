import { describe, expect, test } from 'vitest'
import {
  moveToDay,
  setEndDay,
  setEndMinute,
  setStartMinute,
  setWholeDay,
  type TimedSpan,
  timedSpan,
  type WhenSpan,
  wholeDaySpan,
} from './whenSpan'

const nineToTen = timedSpan('2024-05-01', 540)
const threeDays = wholeDaySpan('2024-05-01', '2024-05-03')

/** Days of the month with times, such as "1 9:0 > 2 0:30". */
function brief({ startDay, startMinute, endDay, endMinute }: WhenSpan): string {
  const point = (day: string, minute: number | null) =>
    `${Number(day.slice(8))}${minute === null ? '' : ` ${Math.floor(minute / 60)}:${minute % 60}`}`
  return `${point(startDay, startMinute)} > ${point(endDay, endMinute)}`
}

test.each([
  ['a start shortly before midnight', 1410, undefined, '1 23:30 > 2 0:30'],
  ['a start that isn’t a minute of the day', 1440, undefined, '1 9:0 > 1 10:0'],
  ['a fractional start', 9.5, undefined, '1 9:0 > 1 10:0'],
  ['a length below the minimum', 600, 5, '1 10:0 > 1 10:15'],
  ['a fractional length', 600, 20.4, '1 10:0 > 1 10:20'],
  ['an invalid length', 600, Number.NaN, '1 10:0 > 1 11:0'],
])('creates a valid span from %s', (_case, start, length, span) => {
  expect(brief(timedSpan('2024-05-01', start, length))).toBe(span)
})

describe('an edited event', () => {
  const threeHours: TimedSpan = timedSpan('2024-05-01', 540, 180)
  test.each<[string, WhenSpan, string]>([
    ['keeps its length on another day', moveToDay(threeDays, '2024-05-30'), '30 > 1'],
    ['keeps its length when it starts later', setStartMinute(threeHours, 1380), '1 23:0 > 2 2:0'],
    [
      'lasts an hour if it was all-day and gets a start time',
      setStartMinute(threeDays, 600),
      '1 10:0 > 1 11:0',
    ],
    ['can end later', setEndMinute(nineToTen, 630), '1 9:0 > 1 10:30'],
    ['can end after midnight', setEndMinute(timedSpan('2024-05-01', 1320), 120), '1 22:0 > 2 2:0'],
    [
      'can end before midnight again',
      setEndMinute(timedSpan('2024-05-01', 1320, 240), 1410),
      '1 22:0 > 1 23:30',
    ],
    [
      'can end on a later day, at an earlier time than it starts',
      setEndMinute(setEndDay(nineToTen, '2024-05-02'), 480),
      '1 9:0 > 2 8:0',
    ],
    [
      'lasts an hour if the end is set to shortly before the start',
      setEndMinute(nineToTen, 480),
      '1 9:0 > 1 10:0',
    ],
    [
      'lasts an hour if the end is set to the start',
      setEndMinute(threeHours, 540),
      '1 9:0 > 1 10:0',
    ],
    [
      'lasts an hour if the end isn’t a minute of the day',
      setEndMinute(threeHours, 1500),
      '1 9:0 > 1 10:0',
    ],
    [
      'lasts an hour if the end day is set before the start',
      setEndDay(threeHours, '2024-04-30'),
      '1 9:0 > 1 10:0',
    ],
    [
      'lasts a day if the last day is set before the first',
      setEndDay(threeDays, '2024-04-30'),
      '1 > 1',
    ],
    ['can end on a later day', setEndDay(nineToTen, '2024-05-02'), '1 9:0 > 2 10:0'],
    ['keeps its days when all-day is turned off', setWholeDay(threeDays, false), '1 9:0 > 3 10:0'],
    [
      'ends after midnight when all-day is turned off and it starts late',
      setWholeDay(threeDays, false, 1400),
      '1 23:20 > 4 0:20',
    ],
    ['can become a whole day', setWholeDay(nineToTen, true), '1 > 1'],
    [
      'becomes a single whole day if it ended at midnight',
      setWholeDay(timedSpan('2024-05-01', 1320, 120), true),
      '1 > 1',
    ],
    ['doesn’t change if it lasts whole days already', setWholeDay(threeDays, true), '1 > 3'],
  ])('%s', (_title, span, expected) => {
    expect(brief(span)).toBe(expected)
  })
})
