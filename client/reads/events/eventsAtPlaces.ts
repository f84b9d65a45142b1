import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { JSON_LIST_SQL, makeRead, type Read } from '../makeRead'

/** Counts the events that take place at one of these places. A repeating event counts once. */
export function eventsAtPlacesRead(placeIds: readonly ThingId[]): Read<{ events: number }> {
  return makeRead(
    Sql`SELECT count(DISTINCT ifnull(occurrence_of, id)) AS events FROM entities
    WHERE kind = 'event' AND deleted_at IS NULL AND venue_entity_id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(placeIds)],
  )
}
