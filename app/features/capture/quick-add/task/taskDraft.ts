import type { Run } from '@fendles/app/base/dates/event-phrases/textRuns'
import { taskDayWording } from '@fendles/app/parts/tasks/day/taskDayWording'
import type { UnfinishedTask } from '@fendles/client/writes/notes/unfinishedTask'
import type { LocalDay } from '@fendles/core/tasks/taskDay'
import { readLineWhen } from '../../chips/lineWhen'

export type TaskDraft = UnfinishedTask

export const EMPTY_DRAFT: TaskDraft = { text: '', dropped: [], hasNoStart: false }

type TaskReading = {
  /** The words that say when, to be lit. */
  lit: Run[]
  day: LocalDay
  /** The day in words. */
  dayLabel: string | null
  /** Null while there is nothing to save. */
  name: string | null
}

export type ReadingContext = {
  /** When the words were written: at midnight, "tomorrow" doesn't move on. */
  now: Date
  /** The day that it is by now. */
  today: string
  zone: string
  /** Holds as far as the words say nothing else. */
  startDay: string | null
}

/** What the task will be. */
export function readDraft(
  { text, dropped, hasNoStart }: TaskDraft,
  { now, today, zone, startDay }: ReadingContext,
): TaskReading {
  const start = hasNoStart ? null : startDay
  const when = readLineWhen(text, { now, zone, dropped, day: start ?? undefined })
  const day = when ?? { dueOn: start, dueTime: null }
  return {
    lit: when?.runs ?? [],
    day: { dueOn: day.dueOn, dueTime: day.dueTime },
    dayLabel: taskDayWording(day, today),
    name: text.trim() || null,
  }
}

/** Takes off the day. Its words stay, and are no date any more. */
export function withoutDay(draft: TaskDraft, { lit }: TaskReading): TaskDraft {
  const words = lit.map(({ start, end }) => draft.text.slice(start, end))
  return { ...draft, dropped: [...draft.dropped, ...words], hasNoStart: true }
}
