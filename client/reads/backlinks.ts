import type { NoteId } from '@fendles/core/ids/recordId'
import { linkedNoteIds, noteAddress } from '@fendles/core/links/noteLinks'
import { makeRead, type Read } from './makeRead'

type Backlink = {
  id: string
  title: string | null
  content: string
  sourceUrl: string | null
  enrichment: string | null
}

/** The notes that hold the address of this one, the last changed first. */
export function backlinksRead(noteId: NoteId): Read<Backlink> {
  return makeRead(
    `SELECT id, title, content, source_url AS sourceUrl, enrichment FROM items
    WHERE deleted_at IS NULL AND id <> ? AND instr(content, ?) > 0
    ORDER BY updated_at DESC, id`,
    [noteId, noteAddress(noteId)],
  )
}

/** Those of them that link to it: the address may also stand in code. */
export function backlinksTo(noteId: NoteId, found: readonly Backlink[]): Backlink[] {
  return found.filter(({ content }) => linkedNoteIds(content).has(noteId))
}
