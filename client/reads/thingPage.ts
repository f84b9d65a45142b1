import type { ThingId } from '@fendles/core/ids/recordId'
import { makeRead, type Read } from './makeRead'
import type { ThingRow } from './savedThings'
import { THING_COLUMNS } from './thingsOfKind'

export type ThingPageRow = ThingRow & {
  /** Where an event takes place. */
  venueName: string | null
}

/** One thing of whatever kind; none once it is deleted. */
export function thingPageRead(thingId: ThingId): Read<ThingPageRow> {
  return makeRead(
    `SELECT ${THING_COLUMNS}, venue.name AS venueName FROM entities
    LEFT JOIN entities venue ON venue.id = entities.venue_entity_id AND venue.deleted_at IS NULL
    WHERE entities.id = ? AND entities.deleted_at IS NULL`,
    [thingId],
  )
}
