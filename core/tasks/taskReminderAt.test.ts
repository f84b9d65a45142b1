import { expect, test } from 'vitest'
import { taskReminderAt } from './taskReminderAt'

const SETTINGS = { remindTasks: true, remindMorningHour: 8 }
const OFF = { ...SETTINGS, remindTasks: false }
const UNTIMED = { dueOn: '2026-03-10', dueTime: null, dueZone: null, remind: null }
const TIMED = { ...UNTIMED, dueTime: '14:30' }
/** In London, this is the evening of the 9th. */
const IN_TOKYO = { ...UNTIMED, dueTime: '01:00', dueZone: 'Asia/Tokyo' }

test.each([
  ['a time', TIMED, SETTINGS, '2026-03-10T14:30:00.000Z'],
  ['no time', UNTIMED, SETTINGS, '2026-03-10T08:00:00.000Z'],
  ['no day', { ...UNTIMED, dueOn: null }, SETTINGS, null],
  ['reminders off', TIMED, OFF, null],
  [
    'its own choice while they are off',
    { ...TIMED, remind: 'at_time' },
    OFF,
    '2026-03-10T14:30:00.000Z',
  ],
  ['its own "off"', { ...TIMED, remind: 'off' }, SETTINGS, null],
  [
    'a time, but the morning chosen',
    { ...TIMED, remind: 'morning_of' },
    SETTINGS,
    '2026-03-10T08:00:00.000Z',
  ],
  [
    'the time chosen, but none set',
    { ...UNTIMED, remind: 'at_time' },
    SETTINGS,
    '2026-03-10T08:00:00.000Z',
  ],
  ['a time elsewhere', IN_TOKYO, SETTINGS, '2026-03-09T16:00:00.000Z'],
  [
    'the morning where the person is',
    { ...IN_TOKYO, remind: 'morning_of' },
    SETTINGS,
    '2026-03-09T08:00:00.000Z',
  ],
])('%s', (_case, task, settings, instant) => {
  expect(taskReminderAt(task, settings, 'Europe/London')).toBe(instant)
})
