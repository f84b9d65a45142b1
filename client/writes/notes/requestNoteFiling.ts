import type { NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import type { WriteContext } from '../runWrite'

export class NoteMissingError extends Error {
  override name = 'NoteMissingError'

  constructor() {
    super('That note is no longer on this device.')
  }
}

/** Asks the server to file the note. If the person has already filed it, it stays where it is. */
export async function requestNoteFiling(
  ctx: WriteContext,
  { noteId, sharedText }: { noteId: NoteId; sharedText?: string },
): Promise<void> {
  const note = await ctx.tx.get<{ content: string; status: string }>(
    Sql`SELECT content, classification_status AS status FROM items
    WHERE id = ? AND deleted_at IS NULL`,
    [noteId],
  )
  if (!note) throw new NoteMissingError()
  if (note.status !== 'corrected') {
    await ctx.update(notes, noteId, { classification_status: 'pending', processing_step: null })
  }
  const { content } = note
  const payload = { content, contentBase: content, classifyAfterSave: true, sharedText } as const
  await ctx.queue({ entity: 'item', entityId: noteId, op: 'upsert', payload })
}
