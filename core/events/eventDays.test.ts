import { expect, test } from 'vitest'
import {
  bucketEventsByDay,
  compareEvents,
  eventReadWindow,
  eventWhenOf,
  moveEventToDay,
} from './eventDays'
import { eventTimesOf } from './eventTimes'

const NEW_YORK = 'America/New_York'

const event = (startsAt: string, endsAt: string | null = null, changes = {}) => ({
  id: 'a',
  name: 'Walk',
  startsAt,
  endsAt,
  allDay: false,
  timezone: null,
  ...changes,
})
const tokyoDay = event('2024-04-30T15:00:00.000000Z', null, {
  allDay: true,
  timezone: 'Asia/Tokyo',
})

test.each([
  ['until midnight', event('2024-03-10T22:00:00.000Z', '2024-03-11T00:00:00.000Z'), 1],
  ['until just past midnight', event('2024-03-10T22:00:00.000Z', '2024-03-11T00:00:00.001Z'), 2],
  [
    'with an end before its start',
    event('2024-03-10T22:00:00.000Z', '2024-03-08T00:00:00.000Z'),
    1,
  ],
  [
    'with more days in the range than the limit',
    event('2024-03-10T22:00:00.000Z', '2029-03-11T00:00:00.000Z'),
    366,
  ],
  ['without a readable start', event('soon'), 0],
])('lists an event %s on $2 day(s)', (_case, row, days) => {
  expect(bucketEventsByDay([row], '2024-03-01', '2029-12-31', 'UTC').size).toBe(days)
})

test('a two-year event is still listed on its last days, and keeps its length when moved', () => {
  const when = { allDay: true, day: '2024-03-10', lastDay: '2026-03-09' } as const
  const stored = eventTimesOf(when, NEW_YORK)
  if (stored === null) throw new Error('The days should be valid.')
  const long = { ...stored, id: 'long', name: 'Sabbatical' }
  expect(eventWhenOf(long)).toEqual(when)
  expect(moveEventToDay(long, '2024-03-11', NEW_YORK)).toEqual({
    allDay: true,
    day: '2024-03-11',
    lastDay: '2026-03-10',
  })
  const lastWeek = bucketEventsByDay([long], '2026-03-08', '2026-03-14', NEW_YORK)
  expect([...lastWeek.keys()]).toEqual(['2026-03-08', '2026-03-09'])
})

test('shows an all-day event on the same day in every time zone', () => {
  const days = bucketEventsByDay([tokyoDay], '2024-04-01', '2024-05-31', 'America/Los_Angeles')
  expect([...days.keys()]).toEqual(['2024-05-01'])
})

test('lists only the events that overlap a day in New York', () => {
  const startsAtMidnight = event('2024-05-01T04:00:00.000Z')
  const startsNextDay = event('2024-05-02T04:00:00.000Z')
  const endsAtMidnight = event('2024-05-01T02:00:00.000Z', '2024-05-01T04:00:00.000Z')
  const endsAfterMidnight = event('2024-05-01T02:00:00.000000Z', '2024-05-01T04:00:00.001000Z')
  const events = [startsAtMidnight, startsNextDay, endsAtMidnight, endsAfterMidnight, tokyoDay]
  const onTheDay = bucketEventsByDay(events, '2024-05-01', '2024-05-01', NEW_YORK)
  expect([...onTheDay]).toEqual([['2024-05-01', [tokyoDay, endsAfterMidnight, startsAtMidnight]]])
})

test('sorts events within a day', () => {
  const long = event('2024-05-01T09:00:00.000Z', '2024-05-03T11:00:00.000Z', { id: 'long' })
  const short = event('2024-05-01T09:00:00.000000Z', '2024-05-01T10:00:00.000000Z', {
    id: 'short',
  })
  const later = event('2024-05-02T08:00:00.000Z', null, { id: 'later' })
  const byDay = bucketEventsByDay([later, short, tokyoDay, long], '2024-05-01', '2024-05-02', 'UTC')
  expect([...byDay].map(([day, events]) => [day, events.map(({ id }) => id)])).toEqual([
    ['2024-05-01', ['a', 'long', 'short']],
    ['2024-05-02', ['long', 'later']],
  ])
  expect(compareEvents(event('2024-05-01'), event('2024-05-01', null, { id: 'b' }))).toBe(-1)
})

test('keeps the clock time and length of an event moved across a clock change', () => {
  const walk = event('2024-03-08T15:00:00.000Z', '2024-03-08T16:30:00.000Z')
  expect(moveEventToDay(walk, '2024-03-11', NEW_YORK)).toEqual({
    startsAt: '2024-03-11T14:00:00.000Z',
    endsAt: '2024-03-11T15:30:00.000Z',
  })
})

test('an all-day event from another time zone moves to exactly the chosen day', () => {
  expect(moveEventToDay(tokyoDay, '2024-05-05', NEW_YORK)).toEqual({
    allDay: true,
    day: '2024-05-05',
    lastDay: '2024-05-05',
  })
})

test('reads two days more on each side of the range', () => {
  expect(eventReadWindow('2024-03-10', '2024-03-10', NEW_YORK)).toEqual({
    from: '2024-03-08T05:00:00.000Z',
    to: '2024-03-13T04:00:00.000Z',
  })
})
