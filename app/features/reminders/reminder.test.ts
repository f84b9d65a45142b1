import type { RemindedTaskRow } from '@fendles/client/reads/tasks/remindedTasks'
import { shiftDay } from '@fendles/core/dates/dayKeys'
import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import type { PlannedNotification } from '../../base/platform/notifications/notificationPort'
import { type Reminder, reminderIdIn, reminderOf } from './reminder'
import { reminderChanges } from './reminderChanges'

const SETTINGS = { remindTasks: true, remindMorningHour: 9 }
const CALL: RemindedTaskRow = {
  taskId: idFrom('call'),
  noteId: idFrom('note'),
  name: 'Call Ana',
  dueOn: '2026-03-29',
  dueTime: '17:00',
  dueZone: null,
  remind: null,
}

function reminder(change: Partial<RemindedTaskRow> = {}, zone = 'Europe/Berlin') {
  const made = reminderOf({ ...CALL, ...change }, SETTINGS, zone)
  if (made === null) throw new Error('no reminder')
  return made
}

const clock = (hour: number, day = 29) => ({ year: 2026, month: 3, day, hour, minute: 0 })

// In Berlin, the clocks go forward on 29 March at 2am.
test.each([
  [
    'at the time of the task',
    reminder(),
    '2026-03-29T15:00:00.000Z',
    clock(17),
    'Due today at 5pm',
  ],
  [
    'at the time of the task on the day before the clocks change',
    reminder({ dueOn: '2026-03-28' }),
    '2026-03-28T16:00:00.000Z',
    clock(17, 28),
    'Due today at 5pm',
  ],
  [
    'in the morning if the task has no time',
    reminder({ dueTime: null }),
    '2026-03-29T07:00:00.000Z',
    clock(9),
    'Due today',
  ],
  [
    'at the same local time after a flight to New York',
    reminder({}, 'America/New_York'),
    '2026-03-29T21:00:00.000Z',
    clock(17),
    'Due today at 5pm',
  ],
  [
    'at 5pm in Tokyo if the task’s time is in that time zone',
    reminder({ dueZone: 'Asia/Tokyo' }),
    '2026-03-29T08:00:00.000Z',
    null,
    'Due today at 10am',
  ],
])('the reminder comes %s', (_case, { notification, time }, instant, wall, body) => {
  expect(time).toEqual({ instant, clock: wall })
  expect(notification).toMatchObject({ title: 'Call Ana', body })
})

test.each([
  ['a recipe timer', { type: 'recipe_timer', taskId: 'call', firesAt: '2026-03-29T15:00:00Z' }],
  [
    'a notification without a task',
    { type: 'reminder', taskId: ' ', firesAt: '2026-03-29T15:00:00Z' },
  ],
  ['a notification without a time', { type: 'reminder', taskId: 'call', firesAt: 'soon' }],
])('doesn’t treat %s as a reminder', (_case, data) => {
  expect(reminderIdIn(data)).toBeNull()
})

test('a reminder sent by the server has the same id as the phone’s, even if the time is written differently', () => {
  const fromServer = { type: 'reminder', taskId: ' call ', firesAt: '2026-03-29T17:00:00+02:00' }
  expect(reminderIdIn(fromServer)).toBe(reminder().notification.id)
})

const NOW = Date.parse('2026-03-29T12:00:00Z')
const notificationOf = ({ notification }: Reminder): PlannedNotification =>
  structuredClone(notification)
const changes = (reminders: Reminder[], planned: PlannedNotification[], now = NOW) => {
  const { cancel, plan } = reminderChanges({ reminders, planned, now })
  return { cancel, plan: plan.map(({ notification }) => notification.id) }
}
const idOf = (made: Reminder) => made.notification.id

test('schedules new, moved and renamed reminders, and cancels removed ones', () => {
  const call = reminder()
  const moved = reminder({ dueTime: '18:00' })
  const renamed = reminder({ name: 'Call Anna' })
  const timer = { id: 'timer', title: 'Pasta', body: '', data: { type: 'recipe_timer' } }

  expect(changes([call], [timer])).toEqual({ cancel: [], plan: [idOf(call)] })
  expect(changes([call], [notificationOf(call)])).toEqual({ cancel: [], plan: [] })
  expect(changes([moved], [notificationOf(call)])).toEqual({
    cancel: [idOf(call)],
    plan: [idOf(moved)],
  })
  expect(changes([renamed], [notificationOf(call)])).toEqual({ cancel: [], plan: [idOf(call)] })
  expect(changes([], [notificationOf(call), timer])).toEqual({ cancel: [idOf(call)], plan: [] })
})

test('keeps a reminder that is due, but doesn’t schedule it again', () => {
  const call = reminder()
  const then = Date.parse(call.time.instant)
  expect(changes([call], [notificationOf(call)], then)).toEqual({ cancel: [], plan: [] })
  expect(changes([call], [], then)).toEqual({ cancel: [], plan: [] })
})

test('schedules only the next 60 reminders', () => {
  const many = Array.from({ length: 70 }, (_, n) =>
    reminder({ taskId: idFrom(`task ${n}`), dueOn: shiftDay('2026-04-01', n) }),
  )
  const first = changes(many, []).plan
  expect(first).toHaveLength(60)
  const sooner = reminder()
  const next = changes(
    [...many, sooner],
    many.filter((made) => first.includes(idOf(made))).map(notificationOf),
  )
  expect(next).toEqual({ cancel: [first.at(-1)], plan: [idOf(sooner)] })
})
