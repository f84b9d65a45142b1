import { expect, test } from 'vitest'
import { idFrom } from '../../ids/recordId'
import type { OccurrenceRow, Series } from './expandSeries'
import { nextDateOf } from './nextDate'

const market: Series = {
  id: idFrom('market'),
  startsAt: '2027-03-01T09:00:00.000Z',
  endsAt: '2027-03-01T11:00:00.000Z',
  allDay: false,
  timezone: 'UTC',
  repeatRule: 'FREQ=WEEKLY',
}
const cancelled: OccurrenceRow = {
  ...market,
  id: idFrom('cancelled'),
  occurrenceOf: market.id,
  occurrenceStart: '2027-03-15T09:00:00',
  hiddenInFendles: true,
}

const wholeDays = { startsAt: '2027-03-01T00:00:00.000Z', endsAt: null, allDay: true }

test.each([
  ['before the first date', '2027-01-01T00:00', {}, '2027-03-01'],
  ['during a date', '2027-03-08T10:00', {}, '2027-03-08'],
  ['during an all-day date', '2027-03-08T10:00', wholeDays, '2027-03-08'],
  ['after an all-day date', '2027-03-09T00:00', wholeDays, '2027-03-15'],
  ['before a date that was cancelled', '2027-03-09T00:00', {}, '2027-03-22'],
  [
    'of a series that repeats every four years',
    '2027-04-01T00:00',
    { repeatRule: 'FREQ=YEARLY;INTERVAL=4' },
    '2031-03-01',
  ],
  ['after the last date', '2027-04-01T00:00', { repeatRule: 'FREQ=WEEKLY;COUNT=2' }, undefined],
])('finds the next date %s', (_case, now, changes, day) => {
  const moment = { now: new Date(`${now}:00Z`), viewerZone: 'UTC' }
  const next = nextDateOf({ ...market, ...changes }, [cancelled], moment)
  expect(next?.startsAt?.slice(0, 10)).toBe(day)
})
