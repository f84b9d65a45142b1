import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import {
  type ConnectionSettings,
  connectionSettingsOf,
} from '@fendles/core/wire/calendarConnection'
import type { LibraryReader } from '../../database/port'
import { storedObject } from '../../reads/storedJson'
import { EventRuleError } from './eventRuleError'

export type DeleteChoice = 'keep_there' | 'delete_there'

/** The link between an event and its copy in the phone's calendar. */
export type CalendarLink = {
  id: string
  /** If the copy is one occurrence of a repeating event, the phone's id of the repeating event. */
  seriesId: string | null
  /** The copy can't be changed on the phone. */
  isReadOnly: boolean
  /** The event can't be changed in Fendles, because the next reading of the calendar would overwrite the change. */
  isLocked: boolean
  /** The copy can no longer be reached, because its calendar is gone or disconnected. */
  isDetached: boolean
  /** What to do with the copy of a deleted event. */
  choice: DeleteChoice | null
  deleteThere: ConnectionSettings['deleteThere']
  /** The fields that the event and its copy last agreed on. */
  syncedFields: Record<string, unknown>
}

type LinkRow = {
  id: string
  seriesId: string | null
  isReadOnly: number
  calendarId: string | null
  choice: string | null
  syncedFields: string | null
  status: string | null
  settings: string | null
}

/** For occurrences of a repeating event, also includes the links of the repeating event. */
export async function calendarLinksOf(
  tx: LibraryReader,
  eventIds: readonly ThingId[],
): Promise<CalendarLink[]> {
  const rows = await tx.getAll<LinkRow>(
    Sql`SELECT link.id, link.series_id AS seriesId, link.read_only AS isReadOnly,
      link.external_parent_id AS calendarId, link.fendles_delete AS choice,
      link.synced_fields AS syncedFields, connection.status, connection.settings
    FROM synced_records link
    LEFT JOIN connections connection
      ON connection.id = link.connection_id AND connection.deleted_at IS NULL
    WHERE link.local_id IN (SELECT value FROM json_each(?1)
        UNION SELECT occurrence_of FROM entities WHERE id IN (SELECT value FROM json_each(?1)))
      AND link.local_table = 'entities' AND link.deleted_at IS NULL
    ORDER BY link.created_at, link.id`,
    [JSON.stringify(eventIds)],
  )
  return rows.map(linkOf)
}

export async function refuseLocked(tx: LibraryReader, eventId: ThingId): Promise<void> {
  const links = await calendarLinksOf(tx, [eventId])
  if (!links.some(({ isLocked }) => isLocked)) return
  throw new EventRuleError('That event is in a calendar you can see but not change.')
}

function linkOf({ calendarId, choice, status, settings, ...row }: LinkRow): CalendarLink {
  const { calendars, deleteThere } = connectionSettingsOf(settings)
  const calendar = calendarId === null ? undefined : calendars[calendarId]
  const isReadOnly = row.isReadOnly === 1 || calendar?.readOnly === true
  const isDetached = status === null || status === 'disconnected' || calendar?.gone === true
  return {
    id: row.id,
    seriesId: row.seriesId,
    isReadOnly,
    isLocked: isReadOnly && !isDetached,
    isDetached,
    choice: choice === 'keep_there' || choice === 'delete_there' ? choice : null,
    deleteThere,
    syncedFields: storedObject(row.syncedFields),
  }
}
