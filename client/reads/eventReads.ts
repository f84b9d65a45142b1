import { timeBound } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import type { FendleId, ThingId } from '@fendles/core/ids/recordId'
import { libraryIds } from './libraryEntries'
import { JSON_LIST_SQL, makeRead, type Read } from './makeRead'

type EventFields = {
  id: ThingId
  name: string
  startsAt: string | null
  endsAt: string | null
  timezone: string | null
  /** Only a series has one. */
  repeatRule: string | null
  repeatUntil: string | null
  /** Only on the stored date of a series: which one, and when the date was before it was moved. */
  occurrenceOf: ThingId | null
  occurrenceStart: string | null
  /** The fendle it was filed on first. */
  fendleId: FendleId | null
  venueEntityId: ThingId | null
  placeName: string | null
  /** Its counterpart in the phone's calendar. */
  linkId: string | null
  linkOrigin: string | null
  linkConnectionId: string | null
  linkCalendarId: string | null
  linkSeriesId: string | null
}

export type EventReadRow = EventFields & {
  allDay: number
  hiddenInFendles: number
  overridden: string
  linkReadOnly: number | null
}

export type StoredEvent = EventFields & {
  allDay: boolean
  hiddenInFendles: boolean
  /** The fields that a date has of its own. */
  overridden: string[]
  linkReadOnly: boolean
}

export function eventFromRead(row: EventReadRow): StoredEvent {
  return {
    ...row,
    allDay: row.allDay === 1,
    hiddenInFendles: row.hiddenInFendles === 1,
    overridden: libraryIds(row.overridden),
    linkReadOnly: row.linkReadOnly === 1,
  }
}

/** The head of every event read. Conditions may name `entities`, the event. */
const SELECT_EVENTS_SQL = `SELECT entities.id, entities.name,
    entities.starts_at AS startsAt, entities.ends_at AS endsAt, entities.all_day AS allDay,
    entities.timezone, entities.repeat_rule AS repeatRule, entities.repeat_until AS repeatUntil,
    entities.occurrence_of AS occurrenceOf, entities.occurrence_start AS occurrenceStart,
    entities.overridden, entities.hidden_in_fendles AS hiddenInFendles,
    (SELECT filing.category_id FROM entity_categories filing
      WHERE filing.entity_id = entities.id AND filing.deleted_at IS NULL
      ORDER BY filing.created_at, filing.category_id LIMIT 1) AS fendleId,
    entities.venue_entity_id AS venueEntityId, place.name AS placeName,
    link.id AS linkId, link.origin AS linkOrigin, link.connection_id AS linkConnectionId,
    link.external_parent_id AS linkCalendarId, link.read_only AS linkReadOnly,
    link.series_id AS linkSeriesId
  FROM entities
  LEFT JOIN entities place ON place.id = entities.venue_entity_id AND place.deleted_at IS NULL
  LEFT JOIN synced_records link ON link.id = (SELECT record.id FROM synced_records record
    WHERE record.local_id = entities.id AND record.local_table = 'entities'
      AND record.deleted_at IS NULL
    ORDER BY (record.origin = 'provider') DESC, record.updated_at DESC LIMIT 1)`

const LIVE_EVENT_SQL = `entities.kind = 'event' AND entities.deleted_at IS NULL`

/** From an instant up to another one. */
export type EventWindow = { from: string; to: string }

/** Single events and the stored dates of series. */
export function eventsInWindowRead({ from, to }: EventWindow): Read<EventReadRow> {
  return makeRead(
    `${SELECT_EVENTS_SQL} WHERE ${LIVE_EVENT_SQL} AND entities.repeat_rule IS NULL
      AND entities.starts_at < ? AND coalesce(entities.ends_at, entities.starts_at) >= ?
    ORDER BY entities.starts_at, entities.id`,
    [timeBound(to), timeBound(from)],
  )
}

/** The series that may have a date in the window. */
export function eventSeriesInWindowRead({ from, to }: EventWindow): Read<EventReadRow> {
  return makeRead(
    `${SELECT_EVENTS_SQL} WHERE ${LIVE_EVENT_SQL} AND entities.repeat_rule IS NOT NULL
      AND entities.starts_at < ?
      AND (entities.repeat_until IS NULL OR entities.repeat_until >= ?)
    ORDER BY entities.starts_at, entities.id`,
    // A series without a zone begins up to a day later where its clock time comes later.
    [timeBound(new Date(Date.parse(to) + DAY_MS)), timeBound(from)],
  )
}

/** Hidden dates too: they are what keeps a series from showing them. */
export function eventDateRowsRead(seriesIds: readonly string[]): Read<EventReadRow> {
  return makeRead(
    `${SELECT_EVENTS_SQL} WHERE entities.deleted_at IS NULL
      AND entities.occurrence_of IN ${JSON_LIST_SQL}
    ORDER BY entities.occurrence_start, entities.id`,
    [JSON.stringify(seriesIds)],
  )
}
