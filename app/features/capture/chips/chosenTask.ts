import type { NoteTexts } from '@fendles/client/writes/note-document/storedDocument'
import type { NoteTask } from '@fendles/client/writes/notes/saveCapture'
import type { DraftChoice } from '@fendles/client/writes/notes/unfinishedNote'
import { type LineContext, readLineWhen } from './lineWhen'
import { noteLine } from './noteLine'

/** The task that a new note becomes. Null for a note that stays one. */
export function chosenTask(
  { isTask, repeat }: DraftChoice,
  texts: NoteTexts,
  context: LineContext,
): NoteTask | null {
  const line = isTask ? noteLine(texts) : null
  const when = line && readLineWhen(line, context)
  if (!when) return null
  const { dueOn, dueTime } = when
  const day = { dueOn, dueTime, dueZone: null }
  return { name: line, day, recurrence: repeat, zone: context.zone }
}
