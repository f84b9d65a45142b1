import type { PhraseRange } from '@fendles/app/base/dates/event-phrases/textRuns'
import { taskDayWording } from '@fendles/app/parts/tasks/day/taskDayWording'
import type { UnfinishedTask } from '@fendles/client/writes/notes/unfinishedTaskStore'
import type { LocalDay } from '@fendles/core/tasks/taskDay'
import { readLineWhen } from '../../chips/lineWhen'

export type TaskDraft = UnfinishedTask

export const EMPTY_DRAFT: TaskDraft = { text: '', dropped: [], writtenAt: 0, hasNoStart: false }

export type TaskReading = {
  /** The words that say when the task is due. They are highlighted. */
  lit: PhraseRange[]
  day: LocalDay
  dayLabel: string | null
  /** The rule by which the task repeats. */
  repeat: string | null
  /** Null while there is nothing to save. */
  name: string | null
}

export type ReadingContext = {
  today: string
  zone: string
  /** The default day, used if the text contains none. */
  startDay: string | null
}

/** Works out the task that would be saved. */
export function readDraft(
  { text, dropped, writtenAt, hasNoStart, repeat }: TaskDraft,
  { today, zone, startDay }: ReadingContext,
): TaskReading {
  const defaultDay = hasNoStart ? null : startDay
  const now = new Date(writtenAt)
  const when = readLineWhen(text, { now, zone, dropped, repeat, day: defaultDay ?? undefined })
  const day = when ?? { dueOn: defaultDay, dueTime: null, repeat: repeat ?? null }
  return {
    lit: when?.runs ?? [],
    day: { dueOn: day.dueOn, dueTime: day.dueTime },
    dayLabel: taskDayWording(day, today),
    repeat: day.dueOn && day.repeat,
    name: text.trim() || null,
  }
}

/** The words that named the day stay in the task's name, but are no longer read as a date. */
export function withoutDay(draft: TaskDraft, { lit }: TaskReading): TaskDraft {
  const words = lit.map(({ start, end }) => draft.text.slice(start, end))
  return { ...draft, dropped: [...draft.dropped, ...words], hasNoStart: true, repeat: undefined }
}
