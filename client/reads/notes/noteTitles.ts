import type { NoteId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { Sql } from '@fendles/core/schema/sql'
import { JSON_LIST_SQL, makeRead, type Read } from '../makeRead'
import { type NamedNote, namingColumnsSql } from './noteColumns'

export function noteTitlesRead(noteIds: readonly NoteId[]): Read<NamedNote & { id: NoteId }> {
  return makeRead(
    Sql`SELECT i.id, ${namingColumnsSql(Sql`i`)} FROM items i
    WHERE i.deleted_at IS NULL AND i.id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(noteIds)],
  )
}

export function titlesById(
  rows: readonly (NamedNote & { id: NoteId })[],
): ReadonlyMap<NoteId, string> {
  return new Map(rows.map((note) => [note.id, displayTitleOf(note)]))
}
