import type { NoteId } from '@fendles/core/ids/recordId'
import { note_text_changes } from '@fendles/core/schema/noteTables'
import type { WriteContext } from '../runWrite'
import { changeWholeNote } from './changeWholeNote'

type NoteTextChange = { id: string; noteId: NoteId; before: string; after: string }

/** Undoes a change that the server made to a note. Fails if the note has changed since. */
export async function undoNoteTextChange(
  ctx: WriteContext,
  { id, noteId, before, after }: NoteTextChange,
): Promise<void> {
  await changeWholeNote(ctx, { noteId, before: after, after: before })
  // Only dismiss the change. If `undoneAt` were sent, the server would restore the old text too, which could then
  // appear twice.
  await dismissNoteTextChange(ctx, id)
}

export async function dismissNoteTextChange(ctx: WriteContext, id: string): Promise<void> {
  await ctx.update(note_text_changes, id, { dismissed_at: ctx.now })
  const payload = { dismissedAt: ctx.now }
  await ctx.queue({ entity: 'note_text_change', entityId: id, op: 'upsert', payload })
}
