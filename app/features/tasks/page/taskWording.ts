import { taskRepeatWording } from '@fendles/app/parts/tasks/day/repeatPresets'
import { comingDayWording, dayValueWording } from '@fendles/core/dates/dayWording'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { livedDayOf } from '@fendles/core/tasks/livedDay'
import { nextDueDay, type ScheduledTask } from '@fendles/core/tasks/nextTask'
import { type RowWording, rowDayWording } from '@fendles/core/tasks/rowDayWording'
import { localDayOf, type TaskDay } from '@fendles/core/tasks/taskDay'
import type { TaskRow } from '@fendles/core/tasks/taskRow'

export const CONVERT_TO_NOTE = 'Make it a note'

type When = { now: number; zone: string }
type RepeatingTask = ScheduledTask & Pick<TaskRow, 'state'>

/** A completed task is never shown as overdue. */
export function dayRowWording(task: TaskRow, { now, zone }: When): RowWording {
  const day = livedDayOf(task, zone)
  const today = dayKeyInZone(now, zone)
  if (day === null) return { text: 'No date', tone: 'quiet' }
  const wording = task.state === 'done' ? null : rowDayWording(day, today)
  return wording ?? { text: dayValueWording(day, today), tone: 'quiet' }
}

/** `comesAgain` is the day of the next task if this one is done. */
export function repeatRowWording(
  task: RepeatingTask,
  comesAgain: TaskDay | undefined,
  { now, zone }: When,
): { text: string; fact?: string } {
  const text = taskRepeatWording(task.recurrence)
  if (text === null) return { text: 'Never' }
  const next =
    task.state === 'done'
      ? comesAgain && localDayOf(comesAgain, zone).dueOn
      : nextDueDay(task, { now: new Date(now).toISOString(), zone })
  const day = next && comingDayWording({ key: next, time: null }, dayKeyInZone(now, zone))
  if (!day) return { text }
  return { text, fact: task.state === 'done' ? `Comes again: ${day}` : `Then: ${day}` }
}
