import { taskDayWording } from '@fendles/app/parts/tasks/day/taskDayWording'
import type { UnfinishedTask } from '@fendles/client/writes/notes/unfinishedTaskStore'
import type { PhraseRange } from '@fendles/core/dates/phrases/phraseRanges'
import { localDayOf, NO_TASK_DAY, type TaskDay } from '@fendles/core/tasks/taskDay'
import { readLineWhen } from '../../chips/lineWhen'

export type TaskDraft = UnfinishedTask

export const EMPTY_DRAFT: TaskDraft = { text: '', dropped: [], writtenAt: 0, hasNoStart: false }

export type TaskReading = {
  /** The words that say when the task is due. They are highlighted. */
  lit: PhraseRange[]
  day: TaskDay
  dayLabel: string | null
  /** The rule by which the task repeats. */
  repeat: string | null
  /** Whether the text says that the task repeats, although perhaps in a way that no rule can express. */
  saysRepeat: boolean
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
  // Don't use the default day if the person has removed it, or if it has ended since the box was opened.
  const defaultDay = hasNoStart || (startDay !== null && startDay < today) ? null : startDay
  const now = new Date(writtenAt)
  const when = readLineWhen(text, {
    now,
    zone,
    ignored: dropped,
    repeat,
    day: defaultDay ?? undefined,
  })
  const day = when?.day ?? { ...NO_TASK_DAY, dueOn: defaultDay }
  return {
    lit: when?.words ?? [],
    day,
    dayLabel: taskDayWording(localDayOf(day, zone), today),
    repeat: day.dueOn && (when ? when.recurrence : (repeat ?? null)),
    saysRepeat: when?.saysRepeat ?? false,
    name: text.trim() || null,
  }
}

/** The words that named the day stay in the task's name, but are no longer read as a date. */
export function withoutDay(draft: TaskDraft, { lit }: TaskReading): TaskDraft {
  const words = lit.map(({ start, end }) => draft.text.slice(start, end))
  return { ...draft, dropped: [...draft.dropped, ...words], hasNoStart: true, repeat: undefined }
}
