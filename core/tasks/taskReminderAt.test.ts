import { expect, test } from 'vitest'
import { taskReminderAt } from './taskReminderAt'

const SETTINGS = { remindTasks: true, remindMorningHour: 8 }
const OFF = { ...SETTINGS, remindTasks: false }
const UNTIMED = { dueOn: '2026-03-10', dueTime: null, dueZone: null, remind: null }
const TIMED = { ...UNTIMED, dueTime: '14:30' }
/** In London, this is the afternoon of the 9th. */
const IN_TOKYO = { ...UNTIMED, dueTime: '01:00', dueZone: 'Asia/Tokyo' }

test.each([
  ['a task due at a set time', TIMED, SETTINGS, '2026-03-10T14:30:00.000Z'],
  ['a task without a time', UNTIMED, SETTINGS, '2026-03-10T08:00:00.000Z'],
  ['a task without a day', { ...UNTIMED, dueOn: null }, SETTINGS, null],
  ['a task while reminders are off in Settings', TIMED, OFF, null],
  [
    'a task with a reminder of its own, while reminders are off in Settings',
    { ...TIMED, remind: 'at_time' },
    OFF,
    '2026-03-10T14:30:00.000Z',
  ],
  [
    'a task whose reminder is off, while reminders are on in Settings',
    { ...TIMED, remind: 'off' },
    SETTINGS,
    null,
  ],
  [
    'a task due at a set time, reminder in the morning',
    { ...TIMED, remind: 'morning_of' },
    SETTINGS,
    '2026-03-10T08:00:00.000Z',
  ],
  [
    'a task without a time, but with the reminder “at_time”',
    { ...UNTIMED, remind: 'at_time' },
    SETTINGS,
    '2026-03-10T08:00:00.000Z',
  ],
  ['a task due at a time in another zone', IN_TOKYO, SETTINGS, '2026-03-09T16:00:00.000Z'],
  [
    'a task in another zone, reminder in the person’s morning',
    { ...IN_TOKYO, remind: 'morning_of' },
    SETTINGS,
    '2026-03-09T08:00:00.000Z',
  ],
])('calculates when to remind of %s', (_case, task, settings, instant) => {
  expect(taskReminderAt(task, settings, 'Europe/London')).toBe(instant)
})
