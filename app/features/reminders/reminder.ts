import type { RemindedTaskRow } from '@fendles/client/reads/tasks/remindedTasks'
import { clockWording } from '@fendles/core/dates/dayWording'
import { calendarPartsInZone, hourMinuteInZone } from '@fendles/core/dates/zones'
import { idFrom, type ThingId } from '@fendles/core/ids/recordId'
import { dayInstant, localDayOf } from '@fendles/core/tasks/taskDay'
import { type TaskReminderSettings, taskReminderAt } from '@fendles/core/tasks/taskReminderAt'
import type {
  NotificationData,
  NotificationTime,
  PlannedNotification,
} from '../../base/platform/notifications/notificationPort'

export type Reminder = { notification: PlannedNotification; time: NotificationTime }

/** The notification for a task, even if its time has passed. Null if the task has no reminder. */
export function reminderOf(
  task: RemindedTaskRow,
  settings: TaskReminderSettings,
  zone: string,
): Reminder | null {
  const instant = taskReminderAt(task, settings, zone)
  if (instant === null) return null
  const { taskId, noteId, name } = task
  // A reminder for 9:00 Tokyo time comes at that moment, wherever the phone is. A reminder for 9:00
  // without a time zone follows the phone's local time, even if the app is closed during a trip.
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

/** Null if the notification isn't a reminder. */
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
