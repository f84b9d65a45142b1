import { expect, test } from 'vitest'
import { idFrom } from '../../ids/recordId'
import { currentOrNextOccurrence } from './currentOrNextOccurrence'
import type { OccurrenceRow, Series } from './expandSeries'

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
  ['before the series begins', '2027-03-01', '2027-01-01T00:00', {}],
  ['during an occurrence', '2027-03-08', '2027-03-08T10:00', {}],
  ['during an all-day occurrence', '2027-03-08', '2027-03-08T10:00', wholeDays],
  ['after an all-day occurrence', '2027-03-08', '2027-03-02T00:00', wholeDays],
  ['before a cancelled occurrence', '2027-03-22', '2027-03-09T00:00', {}],
  [
    'in a series that repeats every four years',
    '2031-03-01',
    '2027-04-01T00:00',
    { repeatRule: 'FREQ=YEARLY;INTERVAL=4' },
  ],
  [
    'after the series has ended',
    undefined,
    '2027-04-01T00:00',
    { repeatRule: 'FREQ=WEEKLY;COUNT=2' },
  ],
])('%s, finds the occurrence on %s', (_case, day, now, changes) => {
  const moment = { now: new Date(`${now}:00Z`), viewerZone: 'UTC' }
  const next = currentOrNextOccurrence({ ...market, ...changes }, [cancelled], moment)
  expect(next?.startsAt?.slice(0, 10)).toBe(day)
})
