import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { inSavepoint } from '../../database/inSavepoint'
import { checklistForNewNote } from '../checklists/typedLines'
import { type TypedTask, writeTypedTask } from '../checklists/typedTask'
import { addFile } from '../files/addFile'
import { saveRecording } from '../recordings/saveRecording'
import type { WriteContext } from '../runWrite'
import { makeNote } from './makeNote'
import {
  filesOf,
  noteFromTexts,
  readUnfinishedNote,
  removeUnfinishedNote,
  type UnfinishedNote,
} from './unfinishedNote'

/** What a note that is meant as a task is saved with. */
export type NoteTask = Omit<TypedTask, 'noteId' | 'content'>

type SavedWith = {
  fendles?: readonly FendleId[]
  task?: NoteTask | null
  /** The note is saved whatever becomes of the tasks in it. */
  onTasksFailed(error: unknown): void
}

export type Capture = SavedWith & { noteId: NoteId }

/** Makes the unfinished note one of the library. False when it was saved before. */
export async function saveCapture(
  ctx: WriteContext,
  { noteId, ...savedWith }: Capture,
): Promise<boolean> {
  if (await ctx.tx.get('SELECT 1 FROM items WHERE id = ?', [noteId])) return false
  const unfinished = await readUnfinishedNote(ctx.tx)
  if (unfinished?.noteId !== noteId) throw new Error('Write something or add a file first.')
  await makeNoteOfDraft(ctx, unfinished, savedWith)
  await removeUnfinishedNote(ctx, noteId)
  return true
}

export async function makeNoteOfDraft(
  ctx: WriteContext,
  draft: UnfinishedNote,
  { fendles, task, onTasksFailed }: SavedWith,
): Promise<void> {
  const { noteId } = draft
  const note = noteFromTexts(draft)
  await makeNote(ctx, { id: noteId, ...note, fendles })
  for (const file of filesOf(draft)) await addFile(ctx, { ...file, noteId })
  for (const recording of draft.recordings) await saveRecording(ctx, { ...recording, noteId })
  if (task) await writeTypedTask(ctx, { ...task, noteId, content: note.content })
  await inSavepoint(ctx.tx, () => checklistForNewNote(ctx, noteId)).catch(onTasksFailed)
}
