import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { JSON_LIST_SQL, makeRead, type Read } from '../makeRead'
import { type NamedNote, namingColumnsSql } from './noteColumns'

type CitedNote = NamedNote & { status: string; dueAt: string | null; dueAllDay: number }

/** What the Librarian's answer shows of a note it cites. */
export function citedNoteRead(noteId: NoteId): Read<CitedNote> {
  return makeRead(
    Sql`SELECT ${namingColumnsSql(Sql`i`)}, i.status, i.due_at AS dueAt, i.due_all_day AS dueAllDay
    FROM items i WHERE i.id = ? AND i.deleted_at IS NULL`,
    [noteId],
  )
}

export function textOfNotesRead(noteIds: readonly string[]): Read<{ text: string }> {
  return makeRead(
    Sql`SELECT i.content || ' ' || ifnull(i.source_url, '') AS text
    FROM items i WHERE i.deleted_at IS NULL AND i.id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(noteIds)],
  )
}
