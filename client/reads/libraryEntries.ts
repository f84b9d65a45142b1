import { idFrom } from '@fendles/core/ids/recordId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import type { things } from '@fendles/core/schema/things'
import { keptThingSql } from '@fendles/core/things/keptThingSql'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { recordOf } from '@fendles/core/values/recordOf'
import { isOnTheListsSql } from './taskConditions'

/** A thing with its fendles, its notes and its counterpart in an outside calendar. */
export type LibraryEntry = StoredRow<typeof things> & {
  /** JSON lists of ids, in no order. */
  fendle_ids: string
  note_ids: string
  calendar_id: string | null
  external_id: string | null
  link_origin: string | null
  read_only: number | null
  last_pulled_at: string | null
  provider: string | null
  calendar_name: string | null
  connection_status: string | null
  connection_id: string | null
  connection_settings: string | null
  calendar_series_id: string | null
}

const ATTRIBUTES_SQL = Sql`CASE WHEN json_valid(e.attributes) THEN e.attributes ELSE '{}' END`
const attributeSql = (name: string) =>
  Sql`json_extract(${ATTRIBUTES_SQL}, ${quoteText(`$.${name}`)})`

/** A date of a series goes by the record of its series unless it has one of its own. */
const SYNCED_RECORD_ID_SQL = Sql`(SELECT r.id FROM synced_records r
    WHERE r.local_id IN (e.id, e.occurrence_of) AND r.local_table = 'entities'
      AND r.deleted_at IS NULL
    ORDER BY (r.origin = 'provider') DESC, (r.local_id = e.id) DESC, r.updated_at DESC LIMIT 1)`

/** Events from before connections existed keep their calendar in their attributes. */
const SELECT_ENTRIES_SQL = Sql`SELECT e.*,
    (SELECT json_group_array(ec.category_id) FROM entity_categories ec
      WHERE ec.entity_id = e.id AND ec.deleted_at IS NULL) AS fendle_ids,
    (SELECT json_group_array(ie.item_id) FROM item_entities ie JOIN items i ON i.id = ie.item_id
      WHERE ie.entity_id = e.id AND ie.deleted_at IS NULL AND i.deleted_at IS NULL) AS note_ids,
    coalesce(record.external_parent_id, ${attributeSql('googleCalendarId')}) AS calendar_id,
    record.external_id AS external_id,
    record.origin AS link_origin,
    CASE
      WHEN record.id IS NOT NULL THEN iif(connection.status = 'active', record.read_only, 0)
      WHEN ${attributeSql('googleCalendarEventId')} IS NOT NULL
        THEN ${attributeSql('googleCalendarExportedByFendles')} IS NOT 1
    END AS read_only,
    record.last_pulled_at AS last_pulled_at,
    coalesce(connection.provider,
      iif(${attributeSql('googleCalendarEventId')} IS NOT NULL, 'google_calendar', NULL)) AS provider,
    connection.account_label AS calendar_name,
    connection.status AS connection_status,
    connection.id AS connection_id,
    connection.settings AS connection_settings,
    record.series_id AS calendar_series_id
  FROM entities e
  LEFT JOIN synced_records record ON record.id = ${SYNCED_RECORD_ID_SQL}
  LEFT JOIN connections connection
    ON connection.id = record.connection_id AND connection.deleted_at IS NULL`

/** The things that the library lists. */
export const LIBRARY_ENTRIES_SQL = Sql`${SELECT_ENTRIES_SQL}
  WHERE e.deleted_at IS NULL AND NOT e.hidden_in_fendles AND CASE WHEN e.kind = 'task' THEN ${isOnTheListsSql(Sql`e`)}
    ELSE ${keptThingSql(Sql`e`, 'sqlite')} END
  ORDER BY e.created_at DESC, e.id`

/** Takes a thing's id and finds it whether or not the library lists it. */
export const LIBRARY_ENTRY_SQL = Sql`${SELECT_ENTRIES_SQL} WHERE e.id = ? AND e.deleted_at IS NULL`

/** The files of live notes. */
export const LIBRARY_FILES_SQL = Sql`SELECT a.*, i.title, a.byte_size AS size_bytes,
    NULL AS extracted_text,
    (SELECT json_group_array(ic.category_id) FROM item_categories ic
      WHERE ic.item_id = i.id AND ic.deleted_at IS NULL) AS fendle_ids
  FROM attachments a JOIN items i ON i.id = a.item_id AND i.deleted_at IS NULL
  WHERE a.deleted_at IS NULL AND i.status <> 'archived'
  ORDER BY a.created_at DESC, a.id`

/** The notes of a thing. Takes the thing's id. */
export const ENTRY_NOTES_SQL = Sql`SELECT i.id, i.title, substr(i.content, 1, 200000) AS content,
    i.source_url, i.source_status, i.enrichment
  FROM items i JOIN item_entities ie ON ie.item_id = i.id AND ie.deleted_at IS NULL
  WHERE ie.entity_id = ? AND i.deleted_at IS NULL
  ORDER BY i.created_at DESC, i.id`

/** A stored object, parsed or not; an empty one for anything else. */
export function libraryJson(value: unknown): Record<string, unknown> {
  return recordOf(parsedJson(value))
}

/** A stored list of ids, parsed or not; an empty one for anything else. */
export function libraryIds<Id extends string = string>(value: unknown): Id[] {
  const list = parsedJson(value)
  return Array.isArray(list) ? list.filter((id) => typeof id === 'string').map(idFrom<Id>) : []
}
