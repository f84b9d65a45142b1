import * as fc from 'fast-check'
import { describe, expect, test } from 'vitest'
import { shiftDay, startOfDay } from '../../dates/dayKeys'
import { idFrom, type ThingId } from '../../ids/recordId'
import { type EventTimes, eventTimesOf, eventTimesProblem } from '../eventTimes'
import { originalStartOf } from './originalStart'
import { type StoredOccurrence, seriesChange, shiftOccurrences } from './seriesChange'
import { utcText } from './wallTime'

const NEW_YORK = 'America/New_York'

// Mondays at nine in New York, for an hour.
const series = {
  id: idFrom<ThingId>('series'),
  name: 'Choir',
  startsAt: '2027-02-01T14:00:00.000000Z' as string | null,
  endsAt: '2027-02-01T15:00:00.000000Z' as string | null,
  allDay: false,
  timezone: NEW_YORK as string | null,
  repeatRule: 'FREQ=WEEKLY' as string | null,
}

const row: StoredOccurrence & { name: string } = {
  id: 'row',
  name: 'Choir',
  occurrenceOf: 'series',
  occurrenceStart: '2027-03-15T09:00:00',
  startsAt: '2027-03-15T13:00:00.000000Z',
  endsAt: '2027-03-15T14:00:00.000000Z',
  allDay: false,
  timezone: NEW_YORK,
  overridden: [],
}

const toTuesdayAtTen = {
  startsAt: '2027-02-02T15:00:00.000Z',
  endsAt: '2027-02-02T17:00:00.000Z',
}

const wholeMondays = { startsAt: '2027-02-01T05:00:00.000Z', endsAt: null, allDay: true }

test.each([
  [
    'a stored occurrence moves with its series',
    row,
    toTuesdayAtTen,
    {
      occurrenceStart: '2027-03-16T10:00:00',
      startsAt: '2027-03-16T14:00:00.000Z',
      endsAt: '2027-03-16T16:00:00.000Z',
    },
  ],
  [
    'a stored occurrence keeps its own start when its series moves',
    { ...row, overridden: ['startsAt'] },
    toTuesdayAtTen,
    { occurrenceStart: '2027-03-16T10:00:00' },
  ],
  [
    'a stored occurrence keeps its own length when its series moves',
    { ...row, endsAt: '2027-03-15T13:30:00.000000Z', overridden: ['endsAt'] },
    toTuesdayAtTen,
    {
      occurrenceStart: '2027-03-16T10:00:00',
      startsAt: '2027-03-16T14:00:00.000Z',
      endsAt: '2027-03-16T14:30:00.000Z',
    },
  ],
  [
    'a stored occurrence becomes all-day with its series',
    row,
    wholeMondays,
    {
      occurrenceStart: '2027-03-15',
      startsAt: '2027-03-15T04:00:00.000Z',
      endsAt: null,
      allDay: true,
    },
  ],
  ['a stored occurrence gets the new name of its series', row, { name: 'Band' }, { name: 'Band' }],
])('%s', (_case, occurrence, changes, expected) => {
  expect(seriesChange(series, changes, [occurrence])).toEqual([{ ...occurrence, ...expected }])
})

describe('an occurrence that was moved', () => {
  const moved = { ...row, overridden: ['startsAt', 'endsAt'] }
  const toWednesday = {
    ...moved,
    startsAt: '2027-03-17T14:00:00.000Z',
    endsAt: '2027-03-17T16:00:00.000Z',
  }
  const allDaySeries = { ...series, ...wholeMondays }
  const wholeWednesday = {
    ...moved,
    occurrenceStart: '2027-03-15',
    startsAt: '2027-03-17T04:00:00.000Z',
    endsAt: null,
    allDay: true,
  }
  const hours = { startsAt: series.startsAt, endsAt: series.endsAt, allDay: false }
  const berlin = { timezone: 'Europe/Berlin' }

  test.each<[string, typeof series, StoredOccurrence, Partial<EventTimes>]>([
    ['moves to another time', series, toWednesday, toTuesdayAtTen],
    ['becomes all-day', series, toWednesday, wholeMondays],
    ['is no longer all-day', allDaySeries, wholeWednesday, hours],
    [
      'moves to another time zone',
      allDaySeries,
      wholeWednesday,
      { ...berlin, startsAt: '2027-01-31T23:00:00Z' },
    ],
  ])('keeps its times when its series %s', (_change, before, occurrence, changes) => {
    const [changed = occurrence] = seriesChange(before, changes, [occurrence])
    expect(changed).toEqual({ ...occurrence, occurrenceStart: changed.occurrenceStart })
  })

  test('keeps its clock time when a series without a time zone gets one', () => {
    const floating: typeof series = {
      ...series,
      startsAt: '2027-02-01T09:00:00Z',
      endsAt: null,
      timezone: null,
    }
    const occurrence = { ...toWednesday, timezone: null }
    const [placed] = seriesChange(floating, { startsAt: series.startsAt, ...berlin }, [occurrence])
    expect(placed).toMatchObject({
      startsAt: '2027-03-17T13:00:00.000Z',
      endsAt: '2027-03-17T15:00:00.000Z',
      ...berlin,
    })
  })
})

const zones = fc.constantFrom(NEW_YORK, 'Europe/Berlin', 'Asia/Beirut', 'America/Havana')
const days = fc.integer({ min: 0, max: 400 }).map((n) => shiftDay('2027-01-01', n))
const anyTimes = fc.oneof(
  fc
    .record({ day: days, length: fc.integer({ min: 0, max: 3 }), zone: zones })
    .map(({ day, length, zone }) =>
      eventTimesOf({ allDay: true, day, lastDay: shiftDay(day, length) }, zone),
    ),
  fc
    .record({
      day: days,
      minute: fc.integer({ min: 240, max: 1439 }),
      zone: zones,
      isFloating: fc.boolean(),
    })
    .map(({ day, minute, zone, isFloating }) => {
      const start = startOfDay(day, zone) + minute * 60_000
      const [startsAt = null, endsAt = null] = [start, start + 5_400_000].map(utcText)
      return { startsAt, endsAt, allDay: false, timezone: isFloating ? null : zone }
    }),
)

test('always gives stored occurrences valid times when a series changes', async () => {
  const overridden = fc.subarray(['startsAt', 'endsAt', 'allDay', 'timezone'])
  await fc.assert(
    fc.property(anyTimes, anyTimes, anyTimes, overridden, (before, after, ownTimes, fields) => {
      const occurrenceStart = before?.allDay ? '2027-03-15' : '2027-03-15T09:00:00'
      const occurrence = { ...row, ...ownTimes, occurrenceStart, overridden: fields }
      const rows = seriesChange({ ...series, ...before }, { ...after }, [occurrence])
      expect(rows.map(eventTimesProblem)).toEqual(rows.map(() => null))
    }),
    { seed: 1 },
  )
})

test('restores the times of stored occurrences when a change to the series is undone', async () => {
  const zoned = anyTimes.filter((times) => times?.timezone != null)
  await fc.assert(
    fc.property(zoned, zoned, zoned, fc.boolean(), (before, after, movedTimes, isMoved) => {
      if (!before?.startsAt || !after) return
      const occurrence = {
        ...row,
        ...(isMoved ? movedTimes : before),
        occurrenceStart: originalStartOf(before, before.startsAt, null),
        overridden: isMoved ? ['startsAt', 'endsAt'] : [],
      }
      const changed = seriesChange({ ...series, ...before }, after, [occurrence])
      const undone = seriesChange({ ...series, ...after }, before, changed)
      expect(undone).toEqual(changed.map(() => occurrence))
    }),
    { seed: 1 },
  )
})

test.each([
  [
    'the series gets a new name, but the occurrence has its own',
    { ...row, overridden: ['name'] },
    { name: 'Band' },
  ],
  ['only the repeat rule changes', row, { repeatRule: 'FREQ=DAILY' }],
  ['another series changes', { ...row, occurrenceOf: 'other' }, { name: 'Band' }],
  [
    'the series gets the same times, written differently',
    row,
    { startsAt: '2027-02-01T14:00:00.000Z' },
  ],
])('a stored occurrence stays as it is if %s', (_case, occurrence, changes) => {
  expect(seriesChange(series, changes, [occurrence])).toEqual([])
})

test('updates `occurrenceStart` of each occurrence when the series moves', () => {
  const rows = ['2027-03-15T09:00:00', 'soon'].map((occurrenceStart) => ({
    occurrenceStart,
  }))
  const keysWith = (changes: Partial<EventTimes>) =>
    shiftOccurrences(series, { ...series, ...changes }, rows).map((row) => row.occurrenceStart)
  expect(keysWith(toTuesdayAtTen)).toEqual(['2027-03-16T10:00:00', 'soon'])
  expect(keysWith(wholeMondays)).toEqual(['2027-03-15', 'soon'])
  expect(keysWith({ startsAt: 'soon' })).toEqual(['2027-03-15T09:00:00', 'soon'])
})
