import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'

/** The note that was kept when this one was merged into it. Empty if this one still exists. */
export function noteMergedIntoRead(noteId: NoteId): Read<{ id: string }> {
  return makeRead(
    Sql`SELECT kept.id FROM merge_suggestions merges
      JOIN items kept ON kept.id = merges.primary_item_id AND kept.deleted_at IS NULL
    WHERE merges.candidate_item_id = ?1 AND merges.status = 'accepted'
      AND merges.deleted_at IS NULL
      AND NOT EXISTS (SELECT 1 FROM items WHERE id = ?1 AND deleted_at IS NULL)
    ORDER BY merges.updated_at DESC LIMIT 1`,
    [noteId],
  )
}
