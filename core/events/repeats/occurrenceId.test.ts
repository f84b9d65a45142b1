import { expect, test } from 'vitest'
import { DAY_MS } from '../../dates/zones'
import { occurrenceId } from './occurrenceId'
import { originalStartOf } from './originalStart'

const series = '0190a1b2-0000-7000-8000-00000000abcd'

test('gives each occurrence of a series its own id, the same on every device', () => {
  const id = occurrenceId(series, { months: 0, rest: 7 * DAY_MS })
  expect(id).toBe('58951188-f6f9-51a2-80da-5f4bec9053ef')
  expect(occurrenceId(series.toUpperCase(), { months: 0, rest: 7 * DAY_MS })).toBe(id)
  expect(occurrenceId(series, { months: 1, rest: 0 })).not.toBe(id)
})

const timed = { startsAt: '2027-03-01T07:30:00.000Z', allDay: false, timezone: 'America/New_York' }

test.each([
  ['an occurrence', timed, '2027-03-08T07:30:00.000000Z', '2027-03-08T02:30:00'],
  [
    'an occurrence at a time that daylight saving skips',
    timed,
    '2027-03-14T07:30:00.000Z',
    '2027-03-14T02:30:00',
  ],
  [
    'an occurrence that isn’t at the time of its series',
    timed,
    '2027-03-14T08:30:00.000Z',
    '2027-03-14T04:30:00',
  ],
  ['a whole day', { ...timed, allDay: true }, '2027-03-14T05:00:00.000Z', '2027-03-14'],
  [
    'an occurrence without a time zone',
    { ...timed, timezone: null },
    '2027-03-08T07:30:00Z',
    '2027-03-08T07:30:00',
  ],
  ['an invalid text', timed, 'soon', 'soon'],
])('writes the local start of %s', (_case, row, instant, key) => {
  expect(originalStartOf(row, instant, null)).toBe(key)
})
