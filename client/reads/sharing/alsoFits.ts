import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'
import { SHARED_FENDLES_SQL } from './sharedCopies'

/**
 * A shared fendle that the server suggests for the note, unless the person has accepted or dismissed the suggestion.
 */
export function alsoFitsRead(noteId: NoteId): Read<{ fendleId: FendleId; name: string }> {
  return makeRead(
    Sql`WITH fileable (id, name) AS (
      SELECT id, name FROM categories WHERE deleted_at IS NULL
      UNION SELECT f.fendle_id, f.name FROM ${SHARED_FENDLES_SQL} WHERE a.role = 'editor')
    SELECT s.category_id AS fendleId, fileable.name
    FROM shared_fendle_suggestions s JOIN fileable ON fileable.id = s.category_id
    WHERE s.item_id = ?1 AND s.dismissed_at IS NULL AND s.taken_at IS NULL
      AND s.category_id NOT IN (
        SELECT category_id FROM item_categories WHERE item_id = ?1 AND deleted_at IS NULL)
    ORDER BY s.category_id LIMIT 1`,
    [noteId],
  )
}
