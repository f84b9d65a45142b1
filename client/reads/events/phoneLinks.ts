import type { EventTimes } from '@fendles/core/events/eventTimes'
import { idFrom, type ThingId } from '@fendles/core/ids/recordId'
import { synced_records } from '@fendles/core/schema/calendarTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader, SqlParams } from '../../database/port'
import { type DecodedRow, decodeRow } from '../decodeRow'
import { JSON_LIST_SQL } from '../makeRead'
import { storedObject } from '../storedJson'

type LinkRow = StoredRow<typeof synced_records>

type Calendars = { connectionId: string; calendarIds: readonly string[] }

/** An event and the link to its copy in the phone's calendar. */
export type LinkedEvent = {
  link: Omit<DecodedRow<typeof synced_records>, 'syncedFields'> & {
    syncedFields: Record<string, unknown>
  }
  event: EventTimes & {
    id: ThingId
    name: string
    venueEntityId: ThingId | null
    /**
     * Its location as a single text, as phone calendars store it. Includes deleted places: deleting one from the
     * library mustn't remove the location of events in the phone's calendar.
     */
    placeWords: string | null
    attributes: Record<string, unknown>
    updatedAt: string
    deletedAt: string | null
  }
}

const LIVE_LINKS_SQL = Sql`connection_id = ? AND external_parent_id IN ${JSON_LIST_SQL}
  AND local_table = 'entities' AND deleted_at IS NULL`

/**
 * The links of these calendars with their events, including deleted events. If an event's row no longer exists, but its
 * deletion still has to be handled in the phone's calendar (`fendles_delete`), a minimal event is built from the link.
 */
export function linkedEvents(tx: LibraryReader, calendars: Calendars): Promise<LinkedEvent[]> {
  return linkedEventsWhere(tx, LIVE_LINKS_SQL, paramsOf(calendars))
}

export function linkedEventsById(
  tx: LibraryReader,
  linkIds: readonly string[],
): Promise<LinkedEvent[]> {
  const sql = Sql`id IN ${JSON_LIST_SQL} AND deleted_at IS NULL`
  return linkedEventsWhere(tx, sql, [JSON.stringify(linkIds)])
}

async function linkedEventsWhere(
  tx: LibraryReader,
  linksSql: Sql,
  params: SqlParams,
): Promise<LinkedEvent[]> {
  const links = await tx.getAll<LinkRow>(
    Sql`SELECT * FROM synced_records WHERE ${linksSql} ORDER BY created_at, id`,
    params,
  )
  const rows = await tx.getAll<EventRow>(
    Sql`SELECT event.id, event.name, event.starts_at AS startsAt, event.ends_at AS endsAt,
      event.all_day AS allDay, event.timezone, event.venue_entity_id AS venueEntityId,
      event.attributes, event.updated_at AS updatedAt, event.deleted_at AS deletedAt,
      place.name AS placeName, place.formatted_address AS placeAddress
    FROM entities event
    LEFT JOIN entities place ON place.id = event.venue_entity_id
    WHERE event.id IN (SELECT local_id FROM synced_records WHERE ${linksSql})`,
    params,
  )
  const rowsById = new Map<string, EventRow>(rows.map((row) => [row.id, row]))
  return links.flatMap((link) => {
    const row = rowsById.get(link.local_id)
    if (!row && link.fendles_delete === null) return []
    const syncedFields = storedObject(link.synced_fields)
    const event = row ? eventOf(row) : eventFromLink(link, syncedFields)
    return [{ link: { ...decodeRow(synced_records, link), syncedFields }, event }]
  })
}

/** The phone's ids of events whose link has been downloaded, but not the event itself. */
export async function unresolvedExternalIds(
  tx: LibraryReader,
  calendars: Calendars,
): Promise<string[]> {
  const links = await tx.getAll<{ externalId: string }>(
    Sql`SELECT external_id AS externalId FROM synced_records
    WHERE ${LIVE_LINKS_SQL} AND fendles_delete IS NULL
      AND NOT EXISTS (SELECT 1 FROM entities WHERE entities.id = local_id)`,
    paramsOf(calendars),
  )
  return links.map(({ externalId }) => externalId)
}

/** The events from the phone, each with the version (`external_version`) it had when its guests were last read. */
export function versionsOfReadGuests(
  tx: LibraryReader,
  connectionId: string,
): Promise<{ linkId: string; externalId: string; version: string | null }[]> {
  return tx.getAll(
    Sql`SELECT id AS linkId, external_id AS externalId, external_version AS version
    FROM synced_records
    WHERE connection_id = ? AND origin = 'provider' AND local_table = 'entities'
      AND deleted_at IS NULL AND fendles_delete IS NULL`,
    [connectionId],
  )
}

function paramsOf({ connectionId, calendarIds }: Calendars) {
  return [connectionId, JSON.stringify(calendarIds)]
}

type EventRow = Omit<LinkedEvent['event'], 'allDay' | 'attributes' | 'placeWords'> & {
  allDay: number
  attributes: string
  placeName: string | null
  placeAddress: string | null
}

function eventOf({ placeName, placeAddress, ...row }: EventRow): LinkedEvent['event'] {
  return {
    ...row,
    allDay: row.allDay === 1,
    attributes: storedObject(row.attributes),
    placeWords: [placeName, placeAddress].filter(Boolean).join(', ') || null,
  }
}

function eventFromLink(link: LinkRow, { name }: Record<string, unknown>): LinkedEvent['event'] {
  return {
    id: idFrom<ThingId>(link.local_id),
    name: typeof name === 'string' ? name : '',
    startsAt: null,
    endsAt: null,
    allDay: false,
    timezone: null,
    venueEntityId: null,
    placeWords: null,
    attributes: {},
    updatedAt: link.updated_at,
    deletedAt: link.updated_at,
  }
}
