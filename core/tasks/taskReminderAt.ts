import { twoDigits } from '../values/twoDigits'
import type { ReminderSettings } from '../wire/person'
import { livedDayOf } from './livedDay'
import { dayInstant, type TaskDay } from './taskDay'

export type TaskReminderSettings = Pick<ReminderSettings, 'remindTasks' | 'remindMorningHour'>

export const DEFAULT_TASK_REMINDER_SETTINGS: TaskReminderSettings = {
  remindTasks: true,
  remindMorningHour: 9,
}

/**
 * `remind` is "at_time", "morning_of" or "off". If it is null, the person's settings apply. Any
 * other value comes from a newer app and is treated like "at_time".
 */
export type RemindedTask = TaskDay & { remind: string | null }

/** When to remind of a task, as UTC text. Null if there is no reminder. */
export function taskReminderAt(
  task: RemindedTask,
  settings: TaskReminderSettings,
  zone: string,
): string | null {
  const day = livedDayOf(task, zone)
  const choice = task.remind ?? (settings.remindTasks ? null : 'off')
  if (!day || choice === 'off') return null
  if (day.hasTime && choice !== 'morning_of') return dayInstant(task, zone)
  const dueTime = `${twoDigits(settings.remindMorningHour)}:00`
  return dayInstant({ dueOn: day.key, dueTime }, zone)
}
