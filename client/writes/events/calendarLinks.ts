import {
  type ConnectionSettings,
  connectionSettingsSchema,
  defaultConnectionSettings,
} from '@fendles/core/wire/calendarConnection'
import type { LibraryReader } from '../../database/port'
import { parseJsonColumn } from '../../reads/decodeRow'

export type DeleteChoice = 'keep_there' | 'delete_there'

/** The tie between an event and its copy in the phone's calendar. */
export type CalendarLink = {
  id: string
  /** The phone lets nobody change the copy. */
  isReadOnly: boolean
  /** The event is the phone's: a change here would be lost with the next reading. */
  isLocked: boolean
  /** Nothing reaches the copy any more: its calendar is gone, or no longer connected. */
  isDetached: boolean
  /** What becomes of the copy now that the event is deleted. */
  choice: DeleteChoice | null
  /** What the person wants for all events they delete. */
  deleteThere: ConnectionSettings['deleteThere']
}

type LinkRow = {
  id: string
  isReadOnly: number
  calendarId: string | null
  choice: string | null
  status: string | null
  settings: string | null
}

/** The links of an event. A date of a series also goes by those of its series. */
export async function calendarLinksOf(tx: LibraryReader, eventId: string): Promise<CalendarLink[]> {
  const rows = await tx.getAll<LinkRow>(
    `SELECT link.id, link.read_only AS isReadOnly, link.external_parent_id AS calendarId,
      link.fendles_delete AS choice, connection.status, connection.settings
    FROM synced_records link
    LEFT JOIN connections connection
      ON connection.id = link.connection_id AND connection.deleted_at IS NULL
    WHERE link.local_id IN (?1, (SELECT occurrence_of FROM entities WHERE id = ?1))
      AND link.local_table = 'entities' AND link.deleted_at IS NULL
    ORDER BY link.created_at, link.id`,
    [eventId],
  )
  return rows.map(linkOf)
}

/** The account's tie to the phone's calendar, if it has one that wasn't ended. */
export async function phoneCalendar(
  tx: LibraryReader,
): Promise<{ id: string; settings: ConnectionSettings } | null> {
  const row = await tx.get<{ id: string; settings: string | null }>(
    `SELECT id, settings FROM connections
    WHERE provider = 'apple_calendar' AND deleted_at IS NULL AND status <> 'disconnected'
    ORDER BY created_at, id`,
  )
  return row && { id: row.id, settings: settingsOf(row.settings) }
}

function linkOf({ id, isReadOnly, calendarId, choice, status, settings }: LinkRow): CalendarLink {
  const { calendars, deleteThere } = settingsOf(settings)
  const isGone = calendarId !== null && calendars[calendarId]?.gone === true
  return {
    id,
    isReadOnly: isReadOnly === 1,
    isLocked: isReadOnly === 1 && status === 'active',
    isDetached: status === null || status === 'disconnected' || isGone,
    choice: choice === 'keep_there' || choice === 'delete_there' ? choice : null,
    deleteThere,
  }
}

/** A connection that is being made has only some of its settings yet. */
function settingsOf(stored: string | null): ConnectionSettings {
  const given = connectionSettingsSchema.partial().safeParse(parseJsonColumn(stored))
  return { ...defaultConnectionSettings(), ...given.data }
}
