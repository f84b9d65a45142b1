import { Sql } from '@fendles/core/schema/sql'
import {
  type ConnectionSettings,
  connectionSettingsOf,
} from '@fendles/core/wire/calendarConnection'
import { makeRead, type Read } from '../makeRead'

/** A phone whose calendar is or was synced with the library. */
export type CalendarConnection = { id: string; status: string; settings: ConnectionSettings }

type ConnectionRow = Omit<CalendarConnection, 'settings'> & { settings: string | null }

export function calendarConnectionsRead(): Read<ConnectionRow> {
  return makeRead(Sql`SELECT id, status, settings FROM connections WHERE deleted_at IS NULL`)
}

export type CalendarConnections = ReadonlyMap<string, CalendarConnection>

export function calendarConnectionsOf(rows: readonly ConnectionRow[]): CalendarConnections {
  return new Map(
    rows.map((row) => [row.id, { ...row, settings: connectionSettingsOf(row.settings) }]),
  )
}
