import { describe, expect, test } from 'vitest'
import {
  checkTaskDay,
  compareDays,
  dayFromOldFields,
  dayInstant,
  isOverdue,
  localDayOf,
  NO_TASK_DAY,
  oldFieldsFromDay,
} from './taskDay'

const NEW_YORK = 'America/New_York'
const dueOn = '2024-03-10'
const pinned = { dueOn, dueTime: '23:30', dueZone: NEW_YORK }
const onDay = (dueOn: string | null, dueTime: string | null = null) => ({
  dueOn,
  dueTime,
  dueZone: null,
})

describe('checkTaskDay', () => {
  test.each([
    ['null', null, NO_TASK_DAY],
    ['an empty day', { dueOn: '', dueTime: '09:00' }, NO_TASK_DAY],
    ['a zone without a time', { dueOn, dueZone: 'nowhere' }, onDay(dueOn)],
    ['a time in a fixed time zone', pinned, pinned],
  ])('accepts %s', (_case, input, day) => {
    expect(checkTaskDay(input)).toEqual({ ok: true, day })
  })

  test.each([
    ['"2024-02-30" is not a day', { dueOn: '2024-02-30' }],
    ['"9:30" is not a time', { dueOn, dueTime: '9:30' }],
    ['"24:00" is not a time', { dueOn, dueTime: '24:00' }],
    ['"nowhere" is not a time zone', { dueOn, dueTime: '09:30', dueZone: 'nowhere' }],
  ])('refuses a due date because %s', (message, input) => {
    expect(checkTaskDay(input)).toEqual({ ok: false, message })
  })
})

test.each([
  ['at 23:30 in New York, seen from London', pinned, 'Europe/London', '2024-03-11', '03:30'],
  ['at 23:30 in New York, seen from New York', pinned, NEW_YORK, dueOn, '23:30'],
  ['at 23:30 in New York, seen from an unknown zone (UTC)', pinned, null, '2024-03-11', '03:30'],
  ['at 23:30 wherever the person is', onDay(dueOn, '23:30'), 'Europe/London', dueOn, '23:30'],
  ['on a day, without a time', { ...pinned, dueTime: null }, 'Europe/London', dueOn, null],
  [
    'on a day that doesn’t exist',
    { ...pinned, dueOn: '2024-02-30' },
    'Europe/London',
    '2024-02-30',
    '23:30',
  ],
])('returns the local day and time of a task due %s', (_case, day, zone, localDay, localTime) => {
  expect(localDayOf(day, zone)).toEqual({ dueOn: localDay, dueTime: localTime })
})

test.each([
  ['a whole day', onDay('2024-06-01'), 'Europe/Berlin', '2024-05-31T22:00:00.000Z'],
  ['a whole day in an unknown zone', onDay('2024-06-01'), 'nowhere', '2024-06-01T00:00:00.000Z'],
  ['a time in another zone', pinned, 'Europe/Berlin', '2024-03-11T03:30:00.000Z'],
  [
    'a time that daylight saving skips',
    onDay(dueOn, '02:30'),
    NEW_YORK,
    '2024-03-10T07:30:00.000Z',
  ],
  ['a day that doesn’t exist', onDay('2024-02-30'), 'UTC', null],
])('returns the instant of %s', (_case, day, zone, instant) => {
  expect(dayInstant(day, zone)).toBe(instant)
})

test('sorts tasks by day and time, with untimed tasks at the start of their day and undated ones last', () => {
  const ordered = [
    onDay('2024-01-01'),
    onDay('2024-01-01', '09:00'),
    onDay('2024-01-01', '10:00'),
    onDay('2024-01-02'),
    onDay(null),
  ]
  expect([...ordered].reverse().sort(compareDays)).toEqual(ordered)
})

test('treats a task as overdue from the day after its due date', () => {
  expect(isOverdue(onDay('2024-03-09'), dueOn)).toBe(true)
  expect(isOverdue(onDay(dueOn, '00:00'), dueOn)).toBe(false)
  expect(isOverdue(onDay(null), dueOn)).toBe(false)
  expect(isOverdue(pinned, '2024-03-11', NEW_YORK)).toBe(true)
  expect(isOverdue(pinned, '2024-03-11', 'Europe/London')).toBe(false)
})

describe('dayFromOldFields', () => {
  const allDay = (dueAt: string) => ({ dueAt, dueAllDay: true })
  test.each([
    [
      'a whole day stored as the evening before',
      allDay('2024-03-09T00:00:00Z'),
      NEW_YORK,
      onDay('2024-03-09'),
    ],
    [
      'a whole day stored as a time in the morning',
      allDay('2024-03-09T00:00:00Z'),
      'Asia/Tokyo',
      onDay('2024-03-09'),
    ],
    ['a whole day stored as noon', allDay('2024-03-09T12:00:00.000Z'), 'UTC', onDay('2024-03-09')],
    [
      'a whole day stored as the afternoon before',
      allDay('2024-03-09T12:00:00.001Z'),
      'UTC',
      onDay('2024-03-10'),
    ],
    ['a time at midnight', { dueAt: '2024-03-09T00:00:00Z' }, 'UTC', onDay('2024-03-09', '00:00')],
    [
      'a planned time without a zone',
      { scheduledFor: '2024-03-05T09:00' },
      NEW_YORK,
      onDay('2024-03-05', '09:00'),
    ],
    [
      'a planned day on which the clocks skip midnight',
      { scheduledFor: '2027-03-14T05:00:00Z' },
      'America/Havana',
      onDay('2027-03-14'),
    ],
    [
      'a planned day and a due time on it',
      { scheduledFor: '2024-03-05T00:00:00Z', dueAt: '2024-03-05T15:00:00Z' },
      'UTC',
      onDay('2024-03-05', '15:00'),
    ],
    [
      'a planned time and a due date before it',
      { scheduledFor: '2024-03-06T09:00:00Z', ...allDay('2024-03-05T00:00:00Z') },
      'UTC',
      onDay('2024-03-05'),
    ],
    [
      'a planned day and a “relative past” due date, which doesn’t count',
      { scheduledFor: '2024-03-05', dueAt: '2024-03-01T15:00:00Z', dueBasis: 'relative_past' },
      'UTC',
      onDay('2024-03-05'),
    ],
    ['an unreadable time', { scheduledFor: 'soon', dueAt: null }, 'UTC', NO_TASK_DAY],
  ])('converts older due fields with %s', (_case, old, zone, day) => {
    expect(dayFromOldFields(old, zone)).toEqual(day)
  })
})

test('writes the older due fields with an instant and whether it means a whole day', () => {
  const rest = { scheduledFor: null, dueBasis: null }
  expect(oldFieldsFromDay(onDay('2024-06-01'), 'Europe/Berlin')).toEqual({
    dueAt: '2024-05-31T22:00:00.000Z',
    dueAllDay: true,
    ...rest,
  })
  expect(oldFieldsFromDay(pinned, 'UTC').dueAllDay).toBe(false)
  expect(oldFieldsFromDay(NO_TASK_DAY, 'UTC')).toEqual({ dueAt: null, dueAllDay: false, ...rest })
})
