import { describe, expect, test } from 'vitest'
import { eventWhenOf } from './eventDays'
import {
  type EventTimes,
  type EventWhen,
  eventTimesFromStated,
  eventTimesOf,
  eventTimesProblem,
} from './eventTimes'

const NEW_YORK = 'America/New_York'
const HAVANA = 'America/Havana'

const timed = (startsAt: string | null, endsAt: string | null = null): EventTimes => ({
  startsAt,
  endsAt,
  allDay: false,
  timezone: null,
})
const allDay = (startsAt: string | null, endsAt: string | null, timezone: string | null) => ({
  startsAt,
  endsAt,
  allDay: true,
  timezone,
})

test.each<[string, EventWhen, string, EventTimes]>([
  [
    'one day',
    { allDay: true, day: '2024-03-10' },
    NEW_YORK,
    allDay('2024-03-10T05:00:00.000Z', null, NEW_YORK),
  ],
  [
    'two days',
    { allDay: true, day: '2024-03-10', lastDay: '2024-03-11' },
    NEW_YORK,
    allDay('2024-03-10T05:00:00.000Z', '2024-03-12T04:00:00.000Z', NEW_YORK),
  ],
  [
    'two days, the second beginning at 1:00 because of a clock change',
    { allDay: true, day: '2024-03-09', lastDay: '2024-03-10' },
    HAVANA,
    allDay('2024-03-09T05:00:00.000Z', '2024-03-11T04:00:00.000Z', HAVANA),
  ],
  [
    'an event that ends when it starts',
    { startsAt: '2024-03-10T10:00:00+02:00', endsAt: '2024-03-10T08:00:00Z' },
    'nowhere',
    { ...timed('2024-03-10T08:00:00.000Z', '2024-03-10T08:00:00.000Z'), timezone: 'UTC' },
  ],
])('converts %s to columns and back', (_case, when, zone, times) => {
  expect(eventTimesOf(when, zone)).toEqual(times)
  expect(eventTimesProblem(times)).toBeNull()
  const whenRead = eventWhenOf(times)
  expect(whenRead && eventTimesOf(whenRead, times.timezone)).toEqual(times)
})

test.each<[string, EventWhen]>([
  ['a last day before the first', { allDay: true, day: '2024-03-10', lastDay: '2024-03-09' }],
  ['a day that doesn’t exist', { allDay: true, day: '2024-02-30' }],
  [
    'an end before the start',
    { startsAt: '2024-03-10T10:00:00.001Z', endsAt: '2024-03-10T10:00:00.000Z' },
  ],
  ['an unreadable end', { startsAt: '2024-03-10T10:00:00Z', endsAt: 'later' }],
])('refuses %s', (_case, when) => {
  expect(eventTimesOf(when, 'UTC')).toBeNull()
})

const TEN = '2024-03-10T10:00:00.000Z'
const MIDNIGHT = '2024-03-10T05:00:00.000Z'

test.each<[string, EventTimes]>([
  ['an event without times', timed(null)],
  ['an event that ends when it starts', timed(TEN, TEN)],
  [
    'an all-day event that starts less than a second after midnight',
    allDay('2024-03-10T05:00:00.500Z', null, NEW_YORK),
  ],
])('accepts %s', (_case, times) => {
  expect(eventTimesProblem(times)).toBeNull()
})

test.each<[string, EventTimes]>([
  ['The end needs a start.', timed(null, TEN)],
  ['That time could not be read.', timed(TEN, 'later')],
  ['The end was before the start.', timed(TEN, MIDNIGHT)],
  ['A time zone needs a start.', { ...timed(null), timezone: 'UTC' }],
  ['An all-day event needs a start.', allDay(null, null, 'UTC')],
  ['An all-day event needs a time zone.', allDay(MIDNIGHT, null, null)],
  [
    'An all-day event has to start at midnight in its time zone.',
    allDay('2024-03-10T05:00:01.000Z', null, NEW_YORK),
  ],
  [
    'An all-day event has to end at midnight in its time zone.',
    allDay(MIDNIGHT, '2024-03-11T05:00:00.000Z', NEW_YORK),
  ],
])('reports “%s”', (problem, times) => {
  expect(eventTimesProblem(times)).toBe(problem)
})

describe('times from outside sources', () => {
  const tokyoDay = (day: string, end: string | null) =>
    allDay(`${day}T15:00:00.000Z`, end && `${end}T15:00:00.000Z`, 'Asia/Tokyo')
  const start = '2024-05-01T00:00:00+09:00'

  test.each([
    ['an end at midnight', '2024-05-03T00:00:00+09:00', tokyoDay('2024-04-30', '2024-05-02')],
    ['an end on the same day', '2024-05-01T10:00:00+09:00', tokyoDay('2024-04-30', null)],
    [
      'an end that is ignored because it has no offset',
      '2024-05-03T00:00:00',
      tokyoDay('2024-04-30', null),
    ],
  ])('reads an all-day event with %s', (_case, endAt, times) => {
    const stated = { startAt: start, endAt, allDay: true, timezone: 'Asia/Tokyo' }
    expect(eventTimesFromStated(stated, 'UTC')).toEqual(times)
    expect(eventTimesFromStated({ ...stated, timezone: 5 }, 'Asia/Tokyo')).toEqual(times)
  })

  test('drops invalid times of timed events', () => {
    const startAt = '2024-05-01T09:00+02'
    const times = { ...timed('2024-05-01T07:00:00.000Z'), timezone: null }
    expect(eventTimesFromStated({ startAt, endAt: '2024-05-01T06:00Z' }, NEW_YORK)).toEqual(times)
    expect(eventTimesFromStated({ startAt: 'soon', timezone: 'UTC' }, 'UTC')).toEqual(timed(null))
    expect(eventTimesFromStated({ startAt: '2024-02-30T09:00Z' }, 'UTC')).toEqual(timed(null))
  })
})
