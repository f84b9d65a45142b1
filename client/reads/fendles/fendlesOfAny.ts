import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { JSON_LIST_SQL, makeRead, type Read } from '../makeRead'

/** A fendle with at least one of the given notes or things. `isOnAll` is 1 if it has all of them. */
export type FendleOfAny = { fendleId: FendleId; isOnAll: number }

export function fendlesOfAnyNoteRead(noteIds: readonly NoteId[]): Read<FendleOfAny> {
  return makeRead(
    Sql`SELECT category_id AS fendleId, count(DISTINCT item_id) = ? AS isOnAll FROM item_categories
    WHERE deleted_at IS NULL AND item_id IN ${JSON_LIST_SQL} GROUP BY category_id`,
    [noteIds.length, JSON.stringify(noteIds)],
  )
}

/** Ignores things that are only mentioned in a note on the fendle. */
export function fendlesOfAnyThingRead(thingIds: readonly ThingId[]): Read<FendleOfAny> {
  return makeRead(
    Sql`SELECT category_id AS fendleId, count(DISTINCT entity_id) = ? AS isOnAll
    FROM entity_categories
    WHERE deleted_at IS NULL AND entity_id IN ${JSON_LIST_SQL} GROUP BY category_id`,
    [thingIds.length, JSON.stringify(thingIds)],
  )
}
