import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import type { NoteTask } from '@fendles/client/writes/notes/saveCapture'
import { readLineWhen } from './lineWhen'
import { noteLine } from './noteLine'

/** The task that a new note becomes when it is saved. Null if it is only a note. */
export function chosenTask(
  draft: Pick<NoteDraft, 'doc' | 'getChoice' | 'getFirstLine' | 'getWrittenAt'>,
  zone: string,
): NoteTask | null {
  const { isTask, repeat } = draft.getChoice()
  const text = noteLine(draft)
  if (!isTask || text === null) return null
  const when = readLineWhen(text, { now: new Date(draft.getWrittenAt()), zone, repeat })
  if (!when) return null
  return { name: text, day: when.day, recurrence: when.recurrence, zone }
}
