import type { NoteId } from '@fendles/core/ids/recordId'
import { linkedNoteIds, noteAddress } from '@fendles/core/links/noteLinks'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from './makeRead'
import { type NamedNote, namingColumnsSql } from './noteColumns'

type Backlink = NamedNote & { id: string }

/** The notes that hold the address of this one, the last changed first. */
export function backlinksRead(noteId: NoteId): Read<Backlink> {
  return makeRead(
    Sql`SELECT i.id, ${namingColumnsSql(Sql`i`, null)} FROM items i
    WHERE i.deleted_at IS NULL AND i.id <> ? AND instr(i.content, ?) > 0
    ORDER BY i.updated_at DESC, i.id`,
    [noteId, noteAddress(noteId)],
  )
}

/** Those of them that link to it: the address may also stand in code. */
export function backlinksTo(noteId: NoteId, found: readonly Backlink[]): Backlink[] {
  return found.filter(({ content }) => linkedNoteIds(content).has(noteId))
}
