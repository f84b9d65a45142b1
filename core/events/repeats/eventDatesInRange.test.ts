import { expect, test, vi } from 'vitest'
import { idFrom, type ThingId } from '../../ids/recordId'
import { createEventDatesCache } from './eventDatesCache'
import { type EventRow, eventDatesInRange } from './eventDatesInRange'

const event = (id: string, day: string, changes: Partial<EventRow> = {}): EventRow => ({
  id: idFrom(id),
  startsAt: `${day}T14:00:00.000000Z`,
  endsAt: null,
  allDay: false,
  timezone: 'UTC',
  repeatRule: null,
  repeatUntil: null,
  occurrenceOf: null,
  occurrenceStart: null,
  hiddenInFendles: false,
  ...changes,
})
const daily = event('daily', '2027-06-01', { repeatRule: 'FREQ=DAILY' })
const dateRow = (id: string, day: string, changes: Partial<EventRow> = {}) =>
  event(idFrom(id), day, {
    occurrenceOf: idFrom('daily'),
    occurrenceStart: `${day}T14:00:00`,
    ...changes,
  })

// The results also cover two more days on each side: 28 June to 3 July.
const days = { fromDay: '2027-06-30', toDay: '2027-07-01' }

test('returns single events, computed dates and stored dates in order, without duplicates', () => {
  const moved = dateRow('moved', '2027-06-30', { startsAt: '2027-07-01T09:00:00.000000Z' })
  const hidden = dateRow('hidden', '2027-07-02', { hiddenInFendles: true })
  const rows = [event('once', '2027-06-29'), event('later', '2027-08-01'), daily, moved, hidden]
  const dates = eventDatesInRange({ rows, ...days })
  expect(dates.map(({ row, startsAt }) => [row.id, startsAt.slice(0, 10)]).sort()).toEqual([
    ['daily', '2027-06-28'],
    ['daily', '2027-06-29'],
    ['daily', '2027-07-01'],
    ['daily', '2027-07-03'],
    ['moved', '2027-07-01'],
    ['once', '2027-06-29'],
  ])
  const starts = dates.map(({ startsAt }) => Date.parse(startsAt))
  expect(starts).toEqual([...starts].sort((a, b) => a - b))
  expect(dates.find(({ id }) => id === 'moved')).toMatchObject({ series: daily, dateRow: moved })
})

test('shows stored dates after their series has ended, but not if the series is hidden', () => {
  const over = { ...daily, repeatUntil: '2027-06-10T14:00:00.000000Z' }
  const kept = dateRow('kept', '2027-07-01')
  const orphan = dateRow('orphan', '2027-07-01', { occurrenceOf: idFrom('gone') })
  const hidden = dateRow('hidden', '2027-07-01', { hiddenInFendles: true })
  const rows = [over, kept, orphan, hidden]
  const dates = eventDatesInRange({ rows, ...days })
  expect(dates.map(({ id, series }) => [id, series])).toEqual([
    ['kept', over],
    ['orphan', null],
  ])
  const isHidden = (row: EventRow) => row.id === 'daily'
  expect(eventDatesInRange({ rows, ...days, isHidden }).map(({ id }) => id)).toEqual(['orphan'])
})

test('a date at 18:00 without a time zone is at 18:00 in Tokyo, even after the end of its series', () => {
  const over = { ...daily, timezone: null, repeatUntil: '2027-06-10T14:00:00.000000Z' }
  const moved = dateRow('moved', '2027-06-09', {
    startsAt: '2027-07-01T18:00:00.000000Z',
    endsAt: '2027-07-01T19:00:00.000000Z',
    timezone: null,
  })
  const timesOn = (rows: EventRow[], fromDay: string) =>
    eventDatesInRange({ rows, fromDay, toDay: '2027-07-01', viewerZone: 'Asia/Tokyo' })
      .filter(({ id }) => id === 'moved')
      .map(({ startsAt, endsAt }) => [startsAt, endsAt])
  const sixInTokyo = [['2027-07-01T09:00:00.000Z', '2027-07-01T10:00:00.000Z']]
  expect(timesOn([over, moved], '2027-06-01')).toEqual(sixInTokyo)
  expect(timesOn([over, moved], '2027-07-01')).toEqual(sixInTokyo)
  // A database query for only this day wouldn't return the series, because it has ended.
  expect(timesOn([moved], '2027-07-01')).toEqual(sixInTokyo)
})

test('returns cached dates until a row changes', () => {
  const cache = createEventDatesCache()
  const put = vi.spyOn(cache, 'put')
  const row = dateRow('row', '2027-07-01')
  const other = { ...daily, id: idFrom<ThingId>('other') }
  const first = eventDatesInRange({ rows: [daily, other, row], ...days, cache })
  expect(eventDatesInRange({ rows: [daily, other, row], ...days, cache })).toEqual(first)
  // Each series has two entries, because the range is in two half-years.
  expect(put).toHaveBeenCalledTimes(4)
  const later = { ...row, startsAt: '2027-07-01T15:00:00.000000Z' }
  const second = eventDatesInRange({ rows: [daily, other, later], ...days, cache })
  expect(second.find(({ id }) => id === 'row')?.startsAt).toBe('2027-07-01T15:00:00.000Z')
  expect(put).toHaveBeenCalledTimes(6)
  expect(cache.size).toBe(4)
})

test('returns the same dates with a cache that has to be extended', () => {
  const cache = createEventDatesCache()
  const rows = [daily]
  for (const [fromDay, toDay] of [
    ['2027-07-10', '2027-07-10'],
    ['2027-07-01', '2027-07-31'],
    ['2027-06-20', '2027-07-02'],
  ] as const) {
    const query = { rows, fromDay, toDay }
    expect(eventDatesInRange({ ...query, cache })).toEqual(eventDatesInRange(query))
  }
})

test('drops the oldest entry of a full cache', () => {
  const cache = createEventDatesCache(2)
  const period = { from: '2027-07-01', to: '2027-07-01', problem: null, dates: [] }
  for (const key of ['a', 'b', 'a', 'c']) cache.put(key, '1', period)
  expect(['a', 'b', 'c'].map((key) => cache.get(key, '1') !== null)).toEqual([true, false, true])
  expect(cache.get('a', '2')).toBeNull()
})

test('reports a broken series only once, even if the range is in two half-years', () => {
  const onUnexpandable = vi.fn()
  const broken = { ...daily, repeatRule: 'FREQ=SOMETIMES' }
  eventDatesInRange({ rows: [broken], ...days, onUnexpandable })
  expect(onUnexpandable.mock.calls).toEqual([
    [broken, { kind: 'unreadable', reason: 'The frequency SOMETIMES is not known.' }],
  ])
})
