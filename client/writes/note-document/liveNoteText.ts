import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../../database/port'

/** Only finds the person's own notes. Notes of other people are in `shared_note_copies`. */
export async function liveNoteText(db: LibraryReader, noteId: NoteId): Promise<string | null> {
  const sql = Sql`SELECT content FROM items WHERE id = ? AND deleted_at IS NULL`
  return (await db.get<{ content: string }>(sql, [noteId]))?.content ?? null
}
