import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { JSON_LIST_SQL, makeRead, type Read } from './makeRead'

/** The fendles on which every one of these notes is. */
export function fendlesOfAllRead(noteIds: readonly NoteId[]): Read<{ fendleId: FendleId }> {
  return makeRead(
    Sql`SELECT category_id AS fendleId FROM item_categories
    WHERE deleted_at IS NULL AND item_id IN ${JSON_LIST_SQL}
    GROUP BY category_id HAVING count(DISTINCT item_id) = ?`,
    [JSON.stringify(noteIds), noteIds.length],
  )
}

/** The fendles on which every one of these things is by itself, and not only through its notes. */
export function fendlesOfAllThingsRead(thingIds: readonly ThingId[]): Read<{ fendleId: FendleId }> {
  return makeRead(
    Sql`SELECT category_id AS fendleId FROM entity_categories
    WHERE deleted_at IS NULL AND entity_id IN ${JSON_LIST_SQL}
    GROUP BY category_id HAVING count(DISTINCT entity_id) = ?`,
    [JSON.stringify(thingIds), thingIds.length],
  )
}
