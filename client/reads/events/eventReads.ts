import { timeBound } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import { JSON_LIST_SQL, makeRead, type Read } from '../makeRead'
import { storedStrings } from '../storedJson'

type EventFields = {
  id: ThingId
  name: string
  startsAt: string | null
  endsAt: string | null
  timezone: string | null
  repeatRule: string | null
  repeatUntil: string | null
  /** The series, if this is the stored row of one of its occurrences. */
  occurrenceOf: ThingId | null
  /** The occurrence's original start. */
  occurrenceStart: string | null
  fendleId: FendleId | null
  venueEntityId: ThingId | null
  placeName: string | null
  /** The link to its copy in the phone's calendar. */
  linkId: string | null
  /** Where the event was created: "provider" for the phone's calendar, or "fendles". */
  linkOrigin: string | null
  linkConnectionId: string | null
  linkCalendarId: string | null
  linkSeriesId: string | null
}

export type EventReadRow = EventFields & {
  /** A JSON list, like `overridden`. */
  noteIds: string
  allDay: number
  hiddenInFendles: number
  overridden: string
  linkReadOnly: number | null
}

export type StoredEvent = EventFields & {
  noteIds: NoteId[]
  allDay: boolean
  hiddenInFendles: boolean
  /** The fields in which an occurrence differs from its series. */
  overridden: string[]
  linkReadOnly: boolean
}

export function eventFromRead(row: EventReadRow): StoredEvent {
  return {
    ...row,
    noteIds: JSON.parse(row.noteIds),
    allDay: row.allDay === 1,
    hiddenInFendles: row.hiddenInFendles === 1,
    overridden: storedStrings(row.overridden),
    linkReadOnly: row.linkReadOnly === 1,
  }
}

const eventValues: Record<keyof EventReadRow, Sql> = {
  id: Sql`entities.id`,
  name: Sql`entities.name`,
  startsAt: Sql`entities.starts_at`,
  endsAt: Sql`entities.ends_at`,
  allDay: Sql`entities.all_day`,
  timezone: Sql`entities.timezone`,
  repeatRule: Sql`entities.repeat_rule`,
  repeatUntil: Sql`entities.repeat_until`,
  occurrenceOf: Sql`entities.occurrence_of`,
  occurrenceStart: Sql`entities.occurrence_start`,
  overridden: Sql`entities.overridden`,
  hiddenInFendles: Sql`entities.hidden_in_fendles`,
  fendleId: Sql`(SELECT filing.category_id FROM entity_categories filing
    JOIN categories c ON c.id = filing.category_id AND c.deleted_at IS NULL
    WHERE filing.entity_id = entities.id AND filing.deleted_at IS NULL
    ORDER BY filing.created_at, filing.category_id LIMIT 1)`,
  noteIds: Sql`(SELECT json_group_array(item_id) FROM (
    SELECT note_link.item_id FROM item_entities note_link
    JOIN items i ON i.id = note_link.item_id AND i.deleted_at IS NULL
    WHERE note_link.entity_id = entities.id AND note_link.deleted_at IS NULL
    ORDER BY note_link.created_at, note_link.item_id))`,
  venueEntityId: Sql`entities.venue_entity_id`,
  placeName: Sql`place.name`,
  linkId: Sql`link.id`,
  linkOrigin: Sql`link.origin`,
  linkConnectionId: Sql`link.connection_id`,
  linkCalendarId: Sql`link.external_parent_id`,
  linkReadOnly: Sql`link.read_only`,
  linkSeriesId: Sql`link.series_id`,
}

export const EVENT_COLUMNS = Object.keys(eventValues)

const EVENT_COLUMNS_SQL = joinSql(
  Object.entries(eventValues).map(([name, value]) => Sql`${value} AS ${quoteIdent(name)}`),
)

/** The start of a query for events. Conditions can refer to the event as `entities`. */
export const SELECT_EVENTS_SQL = Sql`SELECT ${EVENT_COLUMNS_SQL}
  FROM entities
  LEFT JOIN entities place ON place.id = entities.venue_entity_id AND place.deleted_at IS NULL
  LEFT JOIN synced_records link ON link.id = (SELECT record.id FROM synced_records record
    WHERE record.local_id = entities.id AND record.local_table = 'entities'
      AND record.deleted_at IS NULL
    ORDER BY (record.origin = 'provider') DESC, record.updated_at DESC LIMIT 1)`

const LIVE_EVENT_SQL = Sql`entities.kind = 'event' AND entities.deleted_at IS NULL`

/** Includes `from`, but not `to`. */
type EventWindow = { from: string; to: string }

/** Matches single events and stored occurrences. Parameters: the window's end, then its start. */
export const SINGLE_IN_WINDOW_SQL = Sql`${LIVE_EVENT_SQL} AND entities.repeat_rule IS NULL
  AND entities.starts_at < ? AND coalesce(entities.ends_at, entities.starts_at) >= ?`

/** Takes the same parameters as `SINGLE_IN_WINDOW_SQL`. */
export const SERIES_IN_WINDOW_SQL = Sql`${LIVE_EVENT_SQL} AND entities.repeat_rule IS NOT NULL
  AND entities.starts_at < ? AND (entities.repeat_until IS NULL OR entities.repeat_until >= ?)`

export function eventSeriesInWindowRead({ from, to }: EventWindow): Read<EventReadRow> {
  return makeRead(
    Sql`${SELECT_EVENTS_SQL} WHERE ${SERIES_IN_WINDOW_SQL} ORDER BY entities.starts_at, entities.id`,
    // Without a time zone, 9:00 is stored as 9:00 UTC. In Tokyo, the series begins 9 hours earlier.
    [timeBound(new Date(Date.parse(to) + DAY_MS)), timeBound(from)],
  )
}

/** Includes removed occurrences (`hiddenInFendles`), so that the series is shown without them. */
export function occurrenceRowsRead(seriesIds: readonly string[]): Read<EventReadRow> {
  return makeRead(
    Sql`${SELECT_EVENTS_SQL} WHERE entities.deleted_at IS NULL
      AND entities.occurrence_of IN ${JSON_LIST_SQL}
    ORDER BY entities.occurrence_start, entities.id`,
    [JSON.stringify(seriesIds)],
  )
}

/** Reads an event. If it repeats, also reads its series and all stored occurrences. */
export function eventWithSeriesRead(eventId: ThingId): Read<EventReadRow> {
  return makeRead(
    Sql`WITH chosen AS MATERIALIZED (SELECT id, occurrence_of AS seriesId FROM entities WHERE id = ?)
    ${SELECT_EVENTS_SQL} WHERE ${LIVE_EVENT_SQL} AND entities.id IN (
      SELECT id FROM chosen UNION ALL SELECT seriesId FROM chosen
      UNION ALL SELECT stored.id FROM chosen CROSS JOIN entities stored
        ON stored.occurrence_of = coalesce(chosen.seriesId, chosen.id) AND stored.deleted_at IS NULL)`,
    [eventId],
  )
}
