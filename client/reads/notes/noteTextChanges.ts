import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'

/** A change that the server made to a note's text. */
export type NoteTextChangeRow = {
  id: string
  kind: string
  before: string
  after: string
  /** The note's current text. */
  content: string
}

export function noteTextChangesRead(noteId: NoteId): Read<NoteTextChangeRow> {
  return makeRead(
    Sql`SELECT c.id, c.kind, c.before_content AS before, c.after_content AS after, i.content
    FROM note_text_changes c JOIN items i ON i.id = c.item_id
    WHERE c.item_id = ? AND c.deleted_at IS NULL AND i.deleted_at IS NULL
      AND c.undone_at IS NULL AND c.dismissed_at IS NULL
      AND c.before_content IS NOT NULL AND c.after_content IS NOT NULL
    ORDER BY c.created_at DESC, c.id`,
    [noteId],
  )
}
