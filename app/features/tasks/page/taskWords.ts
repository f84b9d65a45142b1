import { comingDayWords, dayValueWords } from '@fendles/core/dates/dayWording'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { comesAgainOn } from '@fendles/core/tasks/comesAgain'
import { livedDayOf } from '@fendles/core/tasks/livedDay'
import { type RowWords, rowDayWords } from '@fendles/core/tasks/rowDayWording'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { repeatWords } from '../../../parts/tasks/day/repeatPresets'

type When = { now: number; zone: string }
type RepeatingTask = Parameters<typeof comesAgainOn>[0] & Pick<TaskRow, 'state'>

/** The day of a task on its own page. A done one isn't late any more. */
export function dayRowWords(task: TaskRow, { now, zone }: When): RowWords {
  const day = livedDayOf(task, zone)
  const today = dayKeyInZone(now, zone)
  if (day === null) return { text: 'No date', tone: 'quiet' }
  const words = task.state === 'done' ? null : rowDayWords(day, today)
  return words ?? { text: dayValueWords(day, today), tone: 'quiet' }
}

/** The rule in words, and when the task comes again. */
export function repeatRowWords(
  task: RepeatingTask,
  { now, zone }: When,
): { text: string; fact?: string } {
  const text = repeatWords(task.recurrence)
  if (text === null) return { text: 'Never' }
  const next = comesAgainOn(task, { now: new Date(now).toISOString(), zone })
  const day = next && comingDayWords({ key: next, time: null }, dayKeyInZone(now, zone))
  if (!day) return { text }
  return { text, fact: task.state === 'done' ? `Comes again: ${day}` : `Then: ${day}` }
}
