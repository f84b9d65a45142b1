import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from './makeRead'
import type { Whereabouts } from './noteContext'
import { type NoteOfThing, notesOfThingSql, type SavingText, savingTextSql } from './notesOfThing'
import { parseThingRow, type SavedThing, type ThingRow } from './savedThings'
import { type ThingFendle, thingFendlesSql } from './thingFendles'
import { THING_COLUMNS_SQL } from './thingsOfKind'

type ThingPageRow = ThingRow &
  Whereabouts & {
    venueName: string | null
    /** JSON, made by the read itself. */
    notes: string
    fendles: string
    saving: string | null
  }

/** A thing with all that its page shows of it. */
export type ThingOnPage = {
  thing: SavedThing
  /** Of a place. */
  where: Whereabouts
  /** Where an event takes place. */
  venueName: string | null
  /** The notes that it is on, the newest first. */
  notes: readonly NoteOfThing[]
  /** Its own and those of its notes. */
  fendles: readonly ThingFendle[]
  /** The note that it was saved with. */
  saving: SavingText | null
}

/** One thing of whatever kind, all at once, so that nothing on its page comes later; none once it is deleted. */
export function thingPageRead(thingId: ThingId): Read<ThingPageRow> {
  return makeRead(
    Sql`SELECT ${THING_COLUMNS_SQL}, entities.lat, entities.lng,
      entities.google_place_id AS googlePlaceId, entities.formatted_address AS formattedAddress,
      venue.name AS venueName, ${notesOfThingSql(Sql`entities`)} AS notes,
      ${thingFendlesSql(Sql`entities`)} AS fendles, ${savingTextSql(Sql`entities`)} AS saving
    FROM entities
    LEFT JOIN entities venue ON venue.id = entities.venue_entity_id AND venue.deleted_at IS NULL
    WHERE entities.id = ? AND entities.deleted_at IS NULL`,
    [thingId],
  )
}

export function thingOnPage([row]: readonly ThingPageRow[]): ThingOnPage | null {
  if (!row) return null
  const { lat, lng, googlePlaceId, formattedAddress } = row
  return {
    thing: parseThingRow(row),
    where: { lat, lng, googlePlaceId, formattedAddress },
    venueName: row.venueName,
    notes: JSON.parse(row.notes),
    fendles: JSON.parse(row.fendles),
    saving: row.saving && JSON.parse(row.saving),
  }
}

/** What is left of a thing that was deleted, here or on another device. */
export function deletedThingRead(
  thingId: ThingId,
): Read<{ name: string; kind: string; hadNotes: 0 | 1 }> {
  return makeRead(
    Sql`SELECT name, kind, EXISTS (SELECT 1 FROM item_entities link
        JOIN items i ON i.id = link.item_id AND i.deleted_at IS NULL
        WHERE link.entity_id = entities.id) AS hadNotes
    FROM entities WHERE id = ? AND deleted_at IS NOT NULL`,
    [thingId],
  )
}
