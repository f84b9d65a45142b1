import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'
import { parseThingRow, type SavedThing, type ThingRow } from './savedThings'
import { THING_COLUMNS_SQL } from './thingsOfKind'

export type Whereabouts = {
  lat: number | null
  lng: number | null
  googlePlaceId: string | null
  formattedAddress: string | null
}

/** Where in the note the thing was found. */
type Anchor = {
  anchorStart: number | null
  anchorEnd: number | null
  anchorHash: string | null
  anchorText: string | null
  /**
   * "source" if the note's source page is about the thing, "note" if the note's text mentions it.
   * Null if unknown.
   */
  foundIn: string | null
  foundInAttachmentId: string | null
}

export type ThingOnNoteRow = ThingRow &
  Whereabouts &
  Anchor & {
    linkCreatedBy: string | null
    linkCreatedAt: string
    venueId: ThingId | null
    venueName: string | null
    venueLat: number | null
    venueLng: number | null
    venueAddress: string | null
  }

type Venue = {
  thingId: ThingId
  name: string
  lat: number | null
  lng: number | null
  formattedAddress: string | null
}

export type ThingOnNote = SavedThing &
  Whereabouts & {
    placeClass: string | null
    link: Anchor & { createdBy: string | null; createdAt: string }
    venue: Venue | null
  }

/** In the order they appear in the note's text, followed by those that don't appear there. */
export function thingsOnNoteRead(noteId: NoteId): Read<ThingOnNoteRow> {
  return makeRead(
    Sql`SELECT ${THING_COLUMNS_SQL}, entities.lat, entities.lng,
      entities.google_place_id AS googlePlaceId, entities.formatted_address AS formattedAddress,
      link.anchor_start AS anchorStart, link.anchor_end AS anchorEnd,
      link.anchor_hash AS anchorHash, link.anchor_text AS anchorText,
      link.found_in AS foundIn, link.found_in_attachment_id AS foundInAttachmentId,
      link.created_by AS linkCreatedBy, link.created_at AS linkCreatedAt,
      venue.id AS venueId, venue.name AS venueName, venue.lat AS venueLat, venue.lng AS venueLng,
      venue.formatted_address AS venueAddress
    FROM item_entities link JOIN entities ON entities.id = link.entity_id
    LEFT JOIN entities venue ON venue.id = entities.venue_entity_id AND venue.deleted_at IS NULL
    WHERE link.item_id = ? AND link.deleted_at IS NULL AND entities.deleted_at IS NULL
      AND NOT entities.hidden_in_fendles
    ORDER BY link.anchor_start IS NULL, link.anchor_start, entities.name, entities.id`,
    [noteId],
  )
}

export function buildThingOnNote(row: ThingOnNoteRow): ThingOnNote {
  const thing = parseThingRow(row)
  const { lat, lng, googlePlaceId, formattedAddress } = row
  const { anchorStart, anchorEnd, anchorHash, anchorText, foundIn, foundInAttachmentId } = row
  return {
    ...thing,
    lat,
    lng,
    googlePlaceId,
    formattedAddress,
    placeClass: thing.attributes.kind === 'place' ? (thing.attributes.placeClass ?? null) : null,
    link: {
      createdBy: row.linkCreatedBy,
      anchorStart,
      anchorEnd,
      anchorHash,
      anchorText,
      foundIn,
      foundInAttachmentId,
      createdAt: row.linkCreatedAt,
    },
    venue: thing.kind === 'event' ? venueOf(row) : null,
  }
}

function venueOf({
  venueId,
  venueName,
  venueLat,
  venueLng,
  venueAddress,
}: ThingOnNoteRow): Venue | null {
  if (venueId === null) return null
  return {
    thingId: venueId,
    name: venueName ?? '',
    lat: venueLat,
    lng: venueLng,
    formattedAddress: venueAddress,
  }
}
