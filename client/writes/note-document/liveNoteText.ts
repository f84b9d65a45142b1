import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../../database/port'

/** Null if the note was deleted, isn't on this device or belongs to someone else. */
export async function liveNoteText(db: LibraryReader, noteId: NoteId): Promise<string | null> {
  const sql = Sql`SELECT content FROM items WHERE id = ? AND deleted_at IS NULL`
  return (await db.get<{ content: string }>(sql, [noteId]))?.content ?? null
}
