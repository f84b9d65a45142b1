import type { NoteId } from '@fendles/core/ids/recordId'
import { linkedNoteIds, noteAddress } from '@fendles/core/links/noteLinks'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'
import { type NamedNote, namingColumnsSql } from './noteColumns'

type Backlink = NamedNote & { id: string }

export function backlinksRead(noteId: NoteId): Read<Backlink> {
  return makeRead(
    Sql`SELECT i.id, ${namingColumnsSql(Sql`i`, null)} FROM items i
    WHERE i.deleted_at IS NULL AND i.id <> ? AND instr(i.content, ?) > 0
    ORDER BY i.updated_at DESC, i.id`,
    [noteId, noteAddress(noteId)],
  )
}

/**
 * Keeps only the notes that really link to this one. The others contain its address only as text, for example in a code
 * block.
 */
export function backlinksTo(noteId: NoteId, found: readonly Backlink[]): Backlink[] {
  return found.filter(({ content }) => linkedNoteIds(content).has(noteId))
}
