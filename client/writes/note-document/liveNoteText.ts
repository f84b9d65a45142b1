import type { NoteId } from '@fendles/core/ids/recordId'
import type { LibraryReader } from '../../database/port'

/** Null for a note that is deleted or isn't here. */
export async function liveNoteText(db: LibraryReader, noteId: NoteId): Promise<string | null> {
  const sql = 'SELECT content FROM items WHERE id = ? AND deleted_at IS NULL'
  return (await db.get<{ content: string }>(sql, [noteId]))?.content ?? null
}
