import { twoDigits } from '../values/twoDigits'
import type { ReminderSettings } from '../wire/person'
import { livedDayOf } from './livedDay'
import { dayInstant, type TaskDay } from './taskDay'

export type TaskReminderSettings = Pick<ReminderSettings, 'remindTasks' | 'remindMorningHour'>

/** Until a person chooses otherwise. */
export const DEFAULT_TASK_REMINDER_SETTINGS: TaskReminderSettings = {
  remindTasks: true,
  remindMorningHour: 9,
}

/** `remind`: "at_time", "morning_of" or "off"; anything else follows the person's settings. */
export type RemindedTask = TaskDay & { remind: string | null }

/** The instant at which a task reminds, as UTC text; null when it doesn't. */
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
