import { expect, test } from 'vitest'
import { computeRepeatUntil } from './computeRepeatUntil'

const series = {
  startsAt: '2027-02-01T14:00:00.000Z',
  endsAt: '2027-02-01T15:00:00.000Z',
  allDay: false,
  timezone: 'America/New_York',
  repeatRule: 'FREQ=WEEKLY',
}

test.each([
  ['that repeats forever', {}, null],
  ['with an invalid rule', { repeatRule: 'FREQ=SOMETIMES' }, null],
  ['with a count', { repeatRule: 'FREQ=WEEKLY;COUNT=3' }, '2027-02-15T15:00:00.000Z'],
  ['with a long count', { repeatRule: 'FREQ=DAILY;COUNT=40000' }, '2136-08-07T14:00:00.000Z'],
  [
    'with more occurrences than can be counted',
    { repeatRule: 'FREQ=SECONDLY;COUNT=999999999' },
    null,
  ],
  [
    'until a day after a clock change',
    { repeatRule: 'FREQ=DAILY;UNTIL=20270315' },
    '2027-03-15T14:00:00.000Z',
  ],
  [
    'whose last occurrences are excluded',
    { repeatRule: 'FREQ=DAILY;COUNT=4\nEXDATE:20270204,20270203' },
    '2027-02-02T15:00:00.000Z',
  ],
  [
    'with a later added occurrence',
    { repeatRule: 'FREQ=DAILY;COUNT=4\nRDATE:20280201' },
    '2028-02-01T15:00:00.000Z',
  ],
  ['that has no occurrence left', { repeatRule: 'FREQ=DAILY;COUNT=1\nEXDATE:20270201' }, null],
  [
    'without a time zone, adding a day for time differences',
    { timezone: null, repeatRule: 'FREQ=DAILY;COUNT=2' },
    '2027-02-03T15:00:00.000Z',
  ],
  [
    'of whole days without end times',
    {
      startsAt: '2027-02-01T05:00:00.000Z',
      endsAt: null,
      allDay: true,
      repeatRule: 'FREQ=DAILY;COUNT=2',
    },
    '2027-02-02T05:00:00.000Z',
  ],
])('finds the end, if any, of a series %s', (_case, changes, end) => {
  expect(computeRepeatUntil({ ...series, ...changes })).toBe(end)
})
