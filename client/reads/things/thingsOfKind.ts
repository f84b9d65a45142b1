import { joinSql, quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
import { keptThingSql } from '@fendles/core/things/keptThingSql'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { makeRead, type Read } from '../makeRead'
import type { ThingRow } from './savedThings'

/** True for things that the person created or changed, that a note refers to, or that are synced with a calendar. */
const KEPT_THING_SQL = keptThingSql(Sql`entities`)

/**
 * Excludes events that only come from the phone's calendar, because thousands of past events would
 * bury those that the person saved. Also excludes single occurrences of repeating events.
 */
const OWN_EVENT_SQL = Sql`NOT entities.hidden_in_fendles AND entities.occurrence_of IS NULL
  AND (entities.state IS NOT NULL
    OR NOT EXISTS (SELECT 1 FROM synced_records event_record
      WHERE event_record.local_id = entities.id
        AND event_record.local_table = 'entities' AND event_record.origin = 'provider'
        AND event_record.deleted_at IS NULL)
    OR EXISTS (SELECT 1 FROM item_entities event_note
      JOIN items i ON i.id = event_note.item_id AND i.deleted_at IS NULL
      WHERE event_note.entity_id = entities.id AND event_note.deleted_at IS NULL)
    OR EXISTS (SELECT 1 FROM entity_categories event_filing
      WHERE event_filing.entity_id = entities.id AND event_filing.deleted_at IS NULL))`

/** A condition on `entities`: things that appear in the list of their kind. */
export const LISTED_THING_SQL = Sql`entities.deleted_at IS NULL AND ${KEPT_THING_SQL}
  AND (entities.kind <> 'event' OR (${OWN_EVENT_SQL}))`

export function liveThingsOfKindSql(kind: ThingKind): Sql {
  return joinSql(
    [
      Sql`entities.deleted_at IS NULL AND entities.kind = ${quoteText(kind)}`,
      ...(kind === 'task' ? [] : [KEPT_THING_SQL]),
      ...(kind === 'event' ? [OWN_EVENT_SQL] : []),
    ],
    ' AND ',
  )
}

/** The columns of `entities` that `parseThingRow` needs. */
export const THING_VALUES: Record<keyof ThingRow, Sql> = {
  thingId: Sql`entities.id`,
  name: Sql`entities.name`,
  kind: Sql`entities.kind`,
  nameStatus: Sql`entities.name_status`,
  createdBy: Sql`entities.created_by`,
  state: Sql`entities.state`,
  stateAt: Sql`entities.state_at`,
  attributes: Sql`entities.attributes`,
  attributeMeta: Sql`entities.attribute_meta`,
  startsAt: Sql`entities.starts_at`,
  endsAt: Sql`entities.ends_at`,
  allDay: Sql`entities.all_day`,
  timezone: Sql`entities.timezone`,
  venueEntityId: Sql`entities.venue_entity_id`,
  createdAt: Sql`entities.created_at`,
  updatedAt: Sql`entities.updated_at`,
}

export const THING_COLUMNS_SQL = joinSql(
  Object.entries(THING_VALUES).map(([name, value]) => Sql`${value} AS ${quoteIdent(name)}`),
)

export function recentThingsRead(kind: ThingKind, limit: number): Read<ThingRow> {
  return makeRead(
    Sql`SELECT ${THING_COLUMNS_SQL} FROM entities WHERE ${liveThingsOfKindSql(kind)}
    ORDER BY entities.updated_at DESC, entities.id ASC LIMIT ?`,
    [limit],
  )
}
