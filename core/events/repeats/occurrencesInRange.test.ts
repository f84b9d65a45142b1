import { expect, test, vi } from 'vitest'
import { idFrom, type ThingId } from '../../ids/recordId'
import { createOccurrenceCache } from './occurrenceCache'
import { type EventRow, occurrencesInRange } from './occurrencesInRange'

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
const occurrenceRow = (id: string, day: string, changes: Partial<EventRow> = {}) =>
  event(idFrom(id), day, {
    occurrenceOf: idFrom('daily'),
    occurrenceStart: `${day}T14:00:00`,
    ...changes,
  })

// The results also cover two more days on each side: 28 June to 3 July.
const days = { fromDay: '2027-06-30', toDay: '2027-07-01' }

test('returns single events and the occurrences of series in order, without duplicates', () => {
  const moved = occurrenceRow('moved', '2027-06-30', { startsAt: '2027-07-01T09:00:00.000000Z' })
  const hidden = occurrenceRow('hidden', '2027-07-02', { hiddenInFendles: true })
  const rows = [event('once', '2027-06-29'), event('later', '2027-08-01'), daily, moved, hidden]
  const occurrences = occurrencesInRange({ rows, ...days })
  expect(occurrences.map(({ row, startsAt }) => [row.id, startsAt.slice(0, 10)]).sort()).toEqual([
    ['daily', '2027-06-28'],
    ['daily', '2027-06-29'],
    ['daily', '2027-07-01'],
    ['daily', '2027-07-03'],
    ['moved', '2027-07-01'],
    ['once', '2027-06-29'],
  ])
  const starts = occurrences.map(({ startsAt }) => Date.parse(startsAt))
  expect(starts).toEqual([...starts].sort((a, b) => a - b))
  expect(occurrences.find(({ id }) => id === 'moved')).toMatchObject({
    series: daily,
    ownRow: moved,
  })
})

test('returns stored occurrences of a series that has ended, but not of a hidden one', () => {
  const over = { ...daily, repeatUntil: '2027-06-10T14:00:00.000000Z' }
  const kept = occurrenceRow('kept', '2027-07-01')
  const orphan = occurrenceRow('orphan', '2027-07-01', { occurrenceOf: idFrom('gone') })
  const hidden = occurrenceRow('hidden', '2027-07-01', { hiddenInFendles: true })
  const rows = [over, kept, orphan, hidden]
  const occurrences = occurrencesInRange({ rows, ...days })
  expect(occurrences.map(({ id, series }) => [id, series])).toEqual([
    ['kept', over],
    ['orphan', null],
  ])
  const isHidden = (row: EventRow) => row.id === 'daily'
  expect(occurrencesInRange({ rows, ...days, isHidden }).map(({ id }) => id)).toEqual(['orphan'])
})

test('an event without a time zone is at 18:00 in Tokyo too, even if its series has ended', () => {
  const over = { ...daily, timezone: null, repeatUntil: '2027-06-10T14:00:00.000000Z' }
  const moved = occurrenceRow('moved', '2027-06-09', {
    startsAt: '2027-07-01T18:00:00.000000Z',
    endsAt: '2027-07-01T19:00:00.000000Z',
    timezone: null,
  })
  const timesOn = (rows: EventRow[], fromDay: string) =>
    occurrencesInRange({ rows, fromDay, toDay: '2027-07-01', viewerZone: 'Asia/Tokyo' })
      .filter(({ id }) => id === 'moved')
      .map(({ startsAt, endsAt }) => [startsAt, endsAt])
  const sixInTokyo = [['2027-07-01T09:00:00.000Z', '2027-07-01T10:00:00.000Z']]
  expect(timesOn([over, moved], '2027-06-01')).toEqual(sixInTokyo)
  expect(timesOn([over, moved], '2027-07-01')).toEqual(sixInTokyo)
  // A database query for only this day wouldn't return the series, because it has ended.
  expect(timesOn([moved], '2027-07-01')).toEqual(sixInTokyo)
})

test('returns cached occurrences until a row changes', () => {
  const cache = createOccurrenceCache()
  const put = vi.spyOn(cache, 'put')
  const row = occurrenceRow('row', '2027-07-01')
  const other = { ...daily, id: idFrom<ThingId>('other') }
  const first = occurrencesInRange({ rows: [daily, other, row], ...days, cache })
  expect(occurrencesInRange({ rows: [daily, other, row], ...days, cache })).toEqual(first)
  // The cache has one entry for each series and half-year, and the range touches two half-years.
  expect(put).toHaveBeenCalledTimes(4)
  const later = { ...row, startsAt: '2027-07-01T15:00:00.000000Z' }
  const second = occurrencesInRange({ rows: [daily, other, later], ...days, cache })
  expect(second.find(({ id }) => id === 'row')?.startsAt).toBe('2027-07-01T15:00:00.000Z')
  expect(put).toHaveBeenCalledTimes(6)
  expect(cache.size).toBe(4)
})

test('returns the same occurrences without a cache and with one that lacks some days', () => {
  const cache = createOccurrenceCache()
  const rows = [daily]
  for (const [fromDay, toDay] of [
    ['2027-07-10', '2027-07-10'],
    ['2027-07-01', '2027-07-31'],
    ['2027-06-20', '2027-07-02'],
  ] as const) {
    const query = { rows, fromDay, toDay }
    expect(occurrencesInRange({ ...query, cache })).toEqual(occurrencesInRange(query))
  }
})

test('drops the oldest entry of a full cache', () => {
  const cache = createOccurrenceCache(2)
  const period = { from: '2027-07-01', to: '2027-07-01', problem: null, occurrences: [] }
  for (const key of ['a', 'b', 'a', 'c']) cache.put(key, '1', period)
  expect(['a', 'b', 'c'].map((key) => cache.get(key, '1') !== null)).toEqual([true, false, true])
  expect(cache.get('a', '2')).toBeNull()
})

test('reports a broken series only once, even if the range touches two half-years', () => {
  const onUnexpandable = vi.fn()
  const broken = { ...daily, repeatRule: 'FREQ=SOMETIMES' }
  occurrencesInRange({ rows: [broken], ...days, onUnexpandable })
  expect(onUnexpandable.mock.calls).toEqual([
    [broken, { kind: 'unreadable', reason: 'The frequency SOMETIMES is not known.' }],
  ])
})
