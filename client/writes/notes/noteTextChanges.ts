import type { NoteId } from '@fendles/core/ids/recordId'
import { note_text_changes } from '@fendles/core/schema/noteTables'
import type { WriteContext } from '../runWrite'
import { changeWholeNote } from './changeWholeNote'

type NoteTextChange = { id: string; noteId: NoteId; before: string; after: string }

/** Takes back what the server changed in a note. Refuses when the note has changed since. */
export async function undoNoteTextChange(
  ctx: WriteContext,
  { id, noteId, before, after }: NoteTextChange,
): Promise<void> {
  await changeWholeNote(ctx, { noteId, before: after, after: before })
  // Told that it is undone, the server would write the old words too, and they would stand there twice.
  await dismissNoteTextChange(ctx, id)
}

/** Puts away the line that tells of a change. */
export async function dismissNoteTextChange(ctx: WriteContext, id: string): Promise<void> {
  await ctx.update(note_text_changes, id, { dismissed_at: ctx.now })
  const payload = { dismissedAt: ctx.now }
  await ctx.queue({ entity: 'note_text_change', entityId: id, op: 'upsert', payload })
}
