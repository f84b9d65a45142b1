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

/** "1 9:0 > 2 0:30" for days in May 2024. */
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

describe('editing an event', () => {
  const threeHours: TimedSpan = timedSpan('2024-05-01', 540, 180)
  test.each<[string, WhenSpan, string]>([
    ['another day', moveToDay(threeDays, '2024-05-30'), '30 > 1'],
    ['a later start keeps the length', setStartMinute(threeHours, 1380), '1 23:0 > 2 2:0'],
    ['a start for a whole day', setStartMinute(threeDays, 600), '1 10:0 > 1 11:0'],
    ['a later end', setEndMinute(nineToTen, 630), '1 9:0 > 1 10:30'],
    ['an end after midnight', setEndMinute(timedSpan('2024-05-01', 1320), 120), '1 22:0 > 2 2:0'],
    [
      'an end moved back before midnight',
      setEndMinute(timedSpan('2024-05-01', 1320, 240), 1410),
      '1 22:0 > 1 23:30',
    ],
    [
      'an earlier end time on a later end day',
      setEndMinute(setEndDay(nineToTen, '2024-05-02'), 480),
      '1 9:0 > 2 8:0',
    ],
    ['an end an hour before the start', setEndMinute(nineToTen, 480), '1 9:0 > 1 10:0'],
    ['an end at the start', setEndMinute(threeHours, 540), '1 9:0 > 1 10:0'],
    ['an end that isn’t a minute of the day', setEndMinute(threeHours, 1500), '1 9:0 > 1 10:0'],
    ['an end day before the start', setEndDay(threeHours, '2024-04-30'), '1 9:0 > 1 10:0'],
    ['an end day before the first', setEndDay(threeDays, '2024-04-30'), '1 > 1'],
    ['a later end day', setEndDay(nineToTen, '2024-05-02'), '1 9:0 > 2 10:0'],
    ['from whole days to hours', setWholeDay(threeDays, false), '1 9:0 > 3 10:0'],
    [
      'from whole days to hours, starting late',
      setWholeDay(threeDays, false, 1400),
      '1 23:20 > 4 0:20',
    ],
    ['to a whole day', setWholeDay(nineToTen, true), '1 > 1'],
    ['an evening to a whole day', setWholeDay(timedSpan('2024-05-01', 1320, 120), true), '1 > 1'],
    ['a whole day stays one', setWholeDay(threeDays, true), '1 > 3'],
  ])('changes its time: %s', (_edit, span, expected) => {
    expect(brief(span)).toBe(expected)
  })
})
