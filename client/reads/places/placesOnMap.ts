import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { Sql } from '@fendles/core/schema/sql'
import { jsonObjectSql, type Read } from '../makeRead'
import { type NamedNote, namingValues } from '../notes/noteColumns'
import { isFendleHereSql, isLiveNoteSql } from '../notes/noteConditions'
import { type PackedRows, packedJsonRead, unpackRows } from '../packedRead'
import { thingFendlesSql } from '../things/thingFendles'
import { liveThingsOfKindSql } from '../things/thingsOfKind'

type MapPosition = { lat: number | null; lng: number | null }

export type MappedPlace = MapPosition & {
  id: ThingId
  name: string
  formattedAddress: string | null
  subtype: string | null
  state: string | null
  createdAt: string
  /** The fendles of the place and of its notes. */
  fendles: readonly { fendleId: FendleId }[]
}

export type MappedNote = MapPosition & {
  id: NoteId
  title: string
  placeLabel: string | null
  createdAt: string
  fendles: readonly { fendleId: FendleId }[]
}

const PLACE_VALUES: Record<keyof MappedPlace, Sql> = {
  id: Sql`entities.id`,
  name: Sql`entities.name`,
  formattedAddress: Sql`entities.formatted_address`,
  lat: Sql`entities.lat`,
  lng: Sql`entities.lng`,
  subtype: Sql`json_extract(entities.attributes, '$.subtype')`,
  state: Sql`entities.state`,
  createdAt: Sql`entities.created_at`,
  fendles: Sql`json(${thingFendlesSql(Sql`entities`)})`,
}

/** All places, with or without coordinates. */
export function mappedPlacesRead(): Read<PackedRows<MappedPlace>> {
  return packedJsonRead(
    Sql`SELECT ${jsonObjectSql(PLACE_VALUES)} AS json_row FROM entities WHERE ${liveThingsOfKindSql('place')}
    ORDER BY entities.normalized_name`,
  )
}

type NoteRow = Omit<MappedNote, 'title'> & NamedNote

const NOTE_VALUES: Record<keyof NoteRow, Sql> = {
  id: Sql`i.id`,
  ...namingValues(Sql`i`),
  placeLabel: Sql`i.place_label`,
  lat: Sql`i.lat`,
  lng: Sql`i.lng`,
  createdAt: Sql`i.created_at`,
  fendles: Sql`json((SELECT json_group_array(json_object('fendleId', category_id)) FROM (
    SELECT ic.category_id FROM item_categories ic
    WHERE ic.item_id = i.id AND ic.deleted_at IS NULL AND ${isFendleHereSql(Sql`ic.category_id`)}
    ORDER BY ic.created_at, ic.category_id)))`,
}

/**
 * Notes that have a location. If that location is a place mentioned in the note, the note is left out, because the map
 * already shows the place. NOT INDEXED stops SQLite from using an index that would make this query four times slower.
 */
export function mappedNotesRead(): Read<PackedRows<NoteRow>> {
  return packedJsonRead(
    Sql`SELECT ${jsonObjectSql(NOTE_VALUES)} AS json_row FROM items i NOT INDEXED
    WHERE ${isLiveNoteSql(Sql`i`)} AND (i.lat IS NOT NULL AND i.lng IS NOT NULL OR i.place_label <> '')
      AND (i.google_place_id IS NULL OR NOT EXISTS (SELECT 1 FROM item_entities link
        JOIN entities place ON place.id = link.entity_id AND place.deleted_at IS NULL
        WHERE link.item_id = i.id AND link.deleted_at IS NULL
          AND place.google_place_id = i.google_place_id))`,
  )
}

export function mappedNotes(rows: readonly PackedRows<NoteRow>[]): MappedNote[] {
  return unpackRows(rows).map((row) => ({ ...row, title: displayTitleOf(row) }))
}
