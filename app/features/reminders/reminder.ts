import type { RemindedTaskRow } from '@fendles/client/reads/remindedTasks'
import { clockWording } from '@fendles/core/dates/dayWording'
import { calendarPartsInZone, hourMinuteInZone } from '@fendles/core/dates/zones'
import { idFrom, type ThingId } from '@fendles/core/ids/recordId'
import { dayInstant, localDayOf } from '@fendles/core/tasks/taskDay'
import { type TaskReminderSettings, taskReminderAt } from '@fendles/core/tasks/taskReminderAt'
import type {
  NotificationData,
  NotificationTime,
  PlannedNotification,
} from '../../base/platform/notificationPort'

export type Reminder = { notification: PlannedNotification; time: NotificationTime }

/** The notification that a task wants, also when its time has passed; null when it wants none. */
export function reminderOf(
  task: RemindedTaskRow,
  settings: TaskReminderSettings,
  zone: string,
): Reminder | null {
  const instant = taskReminderAt(task, settings, zone)
  if (instant === null) return null
  const { taskId, noteId, name } = task
  // A call at nine in Tokyo stays when it is. Everything else waits for the time on the wall, which
  // the person may take to another zone while the app is closed.
  const isPinned = task.dueZone !== null && dayInstant(task, zone) === instant
  return {
    notification: {
      id: reminderId(taskId, instant),
      title: name,
      body: dueWording(task, zone),
      data: { type: 'reminder', taskId, itemId: noteId, firesAt: instant, isPinned },
    },
    time: {
      instant,
      clock: isPinned
        ? null
        : { ...calendarPartsInZone(instant, zone), ...hourMinuteInZone(instant, zone) },
    },
  }
}

/** The id under which the reminder in this data is planned; null when it holds none. */
export function reminderIdIn({ type, taskId, firesAt }: NotificationData): string | null {
  if (type !== 'reminder' || typeof taskId !== 'string' || typeof firesAt !== 'string') return null
  if (!taskId.trim() || Number.isNaN(Date.parse(firesAt))) return null
  return reminderId(idFrom(taskId.trim()), firesAt)
}

function reminderId(taskId: ThingId, instant: string): string {
  return `${taskId}:${Date.parse(instant)}`
}

function dueWording(task: RemindedTaskRow, zone: string): string {
  const { dueTime } = localDayOf(task, zone)
  const clock = dueTime && clockWording(dueTime)
  return clock ? `Due today at ${clock}` : 'Due today'
}
