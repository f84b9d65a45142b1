import { expect, test } from 'vitest'
import {
  dayIsRead,
  firstUnreadDay,
  periodOfDay,
  periodsBetween,
  readPeriodsOf,
} from './readPeriods'

const READ_AT = '2027-01-05T10:00:00Z'
const state = { connected: true, copyShape: 2, readPeriods: { '2027-H1': READ_AT } }

test('divides years into halves', () => {
  expect(periodOfDay('2027-06-30')).toEqual({
    key: '2027-01',
    alias: '2027-H1',
    firstDay: '2027-01-01',
    lastDay: '2027-06-30',
  })
  expect(periodOfDay('2027-07-01').key).toBe('2027-07')
})

test.each([
  ['2026-11-15', '2027-08-01', ['2026-07', '2027-01', '2027-07']],
  ['2027-03-01', '2027-06-30', ['2027-01']],
])('splits the time from %s to %s into periods', (from, to, keys) => {
  expect(periodsBetween(from, to).map(({ key }) => key)).toEqual(keys)
})

test('returns the period of the first day even if the last day is earlier', () => {
  expect(periodsBetween('2027-08-01', '2027-03-01').map(({ key }) => key)).toEqual(['2027-07'])
})

test('treats a day as read once its half-year was read from the phone’s calendar', () => {
  expect(dayIsRead(state, '2027-03-05')).toBe(true)
  expect(dayIsRead(state, '2027-09-01')).toBe(false)
  expect(dayIsRead({ ...state, readPeriods: null }, '2027-03-05')).toBe(false)
})

test('treats every day as read if no calendar is connected or an older connection doesn’t record periods', () => {
  expect(dayIsRead({ ...state, copyShape: 1 }, '2027-09-01')).toBe(true)
  expect(dayIsRead({ ...state, connected: false }, '2027-09-01')).toBe(true)
})

test('finds the first unread day within the range', () => {
  expect(firstUnreadDay(state, '2027-03-10', '2027-12-31')).toBe('2027-07-01')
  expect(firstUnreadDay({ ...state, readPeriods: {} }, '2027-03-10', '2027-12-31')).toBe(
    '2027-03-10',
  )
  expect(firstUnreadDay(state, '2027-03-10', '2027-04-01')).toBeNull()
})

test.each([
  ['JSON text', JSON.stringify(state.readPeriods), state.readPeriods],
  [
    'an object with invalid entries',
    { '2027-01': READ_AT, '': READ_AT, '2027-07': 'soon', '2028-01': 5 },
    { '2027-01': READ_AT },
  ],
  ['invalid JSON', '{', {}],
  ['a list', '[1]', {}],
  ['null', null, {}],
])('reads the valid periods from %s', (_stored, value, periods) => {
  expect(readPeriodsOf(value)).toEqual(periods)
})
