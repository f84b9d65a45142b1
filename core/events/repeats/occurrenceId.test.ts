import { expect, test } from 'vitest'
import { occurrenceId, occurrenceIdAvoiding } from './occurrenceId'
import { originalStartOf } from './originalStart'

const series = '0190a1b2-0000-7000-8000-00000000abcd'
const start = '2027-02-01T09:00:00'

test('ids are the same on every device and differ by start', () => {
  const id = occurrenceId(series, start)
  expect(id).toBe('db9d3bb1-e811-5768-aab7-4a42d0c31ca2')
  expect(occurrenceId(series.toUpperCase(), start)).toBe(id)
  expect(occurrenceId(series, '2027-02-02T09:00:00')).not.toBe(id)
})

test('taken ids are avoided one by one', () => {
  const taken = new Set<string>()
  for (let n = 0; n < 3; n += 1) taken.add(occurrenceIdAvoiding(series, start, taken))
  expect(taken.size).toBe(3)
  expect(taken.has(occurrenceId(series, start))).toBe(true)
})

const timed = { startsAt: '2027-03-01T07:30:00.000Z', allDay: false, timezone: 'America/New_York' }

test.each([
  ['a date', timed, '2027-03-08T07:30:00.000000Z', '2027-03-08T02:30:00'],
  ['a date in a skipped hour', timed, '2027-03-14T07:30:00.000Z', '2027-03-14T02:30:00'],
  ['a moved date', timed, '2027-03-14T08:30:00.000Z', '2027-03-14T04:30:00'],
  ['a whole day', { ...timed, allDay: true }, '2027-03-14T05:00:00.000Z', '2027-03-14'],
  ['a floating date', { ...timed, timezone: null }, '2027-03-08T07:30:00Z', '2027-03-08T07:30:00'],
  ['no instant', timed, 'soon', 'soon'],
])('the start key of %s', (_case, row, instant, key) => {
  expect(originalStartOf(row, instant, null)).toBe(key)
})
