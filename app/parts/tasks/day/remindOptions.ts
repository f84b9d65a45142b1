import {
  type RemindedTask,
  type TaskReminderSettings,
  taskReminderAt,
} from '@fendles/core/tasks/taskReminderAt'

export type Remind = 'at_time' | 'morning_of' | 'off'

export const REMIND_OPTIONS: readonly { remind: Remind; label: string }[] = [
  { remind: 'at_time', label: 'At its time' },
  { remind: 'morning_of', label: 'Morning' },
  { remind: 'off', label: 'Off' },
]

/**
 * The selected option: the task's own, or the default from the settings. Null without a due date, and while the default
 * is still loading.
 */
export function selectedReminder(
  task: RemindedTask,
  settings: TaskReminderSettings | undefined,
  zone: string,
): Remind | null {
  if (task.dueOn === null) return null
  const chosen = REMIND_OPTIONS.find(({ remind }) => remind === task.remind)?.remind
  const defaultOption = task.dueTime === null ? 'morning_of' : 'at_time'
  // A task without a time can only have a reminder in the morning.
  if (chosen) return chosen === 'at_time' ? defaultOption : chosen
  if (!settings) return null
  return taskReminderAt({ ...task, remind: null }, settings, zone) === null ? 'off' : defaultOption
}

export function remindWording(remind: Remind): string {
  return REMIND_OPTIONS.find((option) => option.remind === remind)?.label ?? remind
}
