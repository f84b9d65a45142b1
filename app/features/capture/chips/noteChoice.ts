import type { NoteTexts } from '@fendles/client/writes/note-document/storedDocument'
import type { NoteTask } from '@fendles/client/writes/notes/saveCapture'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { useSyncExternalStore } from 'react'
import { type LineContext, readLineWhen } from './lineWhen'
import { noteLine } from './noteLine'

/** What the person chose for the unfinished note, beside its words. */
export type NoteChoice = {
  fendleIds: readonly FendleId[]
  /** The note is a task for the day that its words name. */
  isTask: boolean
  repeat: string | null
}

const NOTHING_CHOSEN: NoteChoice = { fendleIds: [], isTask: false, repeat: null }

// There is one unfinished note at a time.
const chosen = createWatchedValue({ noteId: '', choice: NOTHING_CHOSEN })

export function choiceFor(noteId: NoteId): NoteChoice {
  const latest = chosen.get()
  return latest.noteId === noteId ? latest.choice : NOTHING_CHOSEN
}

export function choose(noteId: NoteId, part: Partial<NoteChoice>): void {
  chosen.set({ noteId, choice: { ...choiceFor(noteId), ...part } })
}

export function useNoteChoice(noteId: NoteId): NoteChoice {
  return useSyncExternalStore(chosen.subscribe, () => choiceFor(noteId))
}

/** The task that the note becomes. Null for a note that stays one. */
export function chosenTask(
  { isTask, repeat }: NoteChoice,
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
