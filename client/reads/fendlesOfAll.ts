import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { JSON_LIST_SQL, makeRead, type Read } from './makeRead'

/** The fendles on which every one of these notes is. */
export function fendlesOfAllRead(noteIds: readonly NoteId[]): Read<{ fendleId: FendleId }> {
  return makeRead(
    `SELECT category_id AS fendleId FROM item_categories
    WHERE deleted_at IS NULL AND item_id IN ${JSON_LIST_SQL}
    GROUP BY category_id HAVING count(DISTINCT item_id) = ?`,
    [JSON.stringify(noteIds), noteIds.length],
  )
}
