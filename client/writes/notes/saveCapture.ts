import { inSavepoint } from '../../database/inSavepoint'
import {
  noteFromWords,
  readUnfinishedNote,
  removeUnfinishedNote,
} from '../../note-text/unfinishedNote'
import { checklistForNewNote } from '../checklists/typedLines'
import type { WriteContext } from '../runWrite'
import { makeNote } from './makeNote'

export type Capture = {
  noteId: string
  fendles?: readonly string[]
  /** The note is saved whatever becomes of the tasks in it. */
  onTasksFailed(error: unknown): void
}

/** Makes the unfinished note one of the library. False when it was saved before. */
export async function saveCapture(
  ctx: WriteContext,
  { noteId, fendles, onTasksFailed }: Capture,
): Promise<boolean> {
  if (await ctx.tx.get('SELECT 1 FROM items WHERE id = ?', [noteId])) return false
  const unfinished = await readUnfinishedNote(ctx.tx)
  if (unfinished?.noteId !== noteId) throw new Error('Write something or add a file first.')
  await makeNote(ctx, { id: noteId, ...noteFromWords(unfinished), fendles })
  await inSavepoint(ctx.tx, () => checklistForNewNote(ctx, noteId)).catch(onTasksFailed)
  await removeUnfinishedNote(ctx, noteId)
  return true
}
