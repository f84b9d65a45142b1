import { Sql } from '@fendles/core/schema/sql'
import {
  type ConnectionSettings,
  connectionSettingsOf,
} from '@fendles/core/wire/calendarConnection'
import { makeRead, type Read } from '../makeRead'

export const PHONE_CALENDAR_PROVIDER = 'apple_calendar'

export type PhoneConnection = {
  id: string
  status: string
  statusDetail: string | null
  label: string | null
  /** The phone that reads the calendar into the library. There is only one. */
  readerDevice: string | null
  lastSyncedAt: string | null
  /** The format version of the links between events and their copies. Older apps must not sync a newer one. */
  copyShape: number | null
  settings: ConnectionSettings
}

type ConnectionRow = Omit<PhoneConnection, 'settings'> & { settings: string | null }

export function phoneConnectionRead(): Read<ConnectionRow> {
  return makeRead(
    Sql`SELECT id, status, status_detail AS statusDetail, account_label AS label,
      reader_device AS readerDevice, last_synced_at AS lastSyncedAt, copy_shape AS copyShape,
      settings
    FROM connections WHERE provider = ? AND deleted_at IS NULL
    ORDER BY status = 'disconnected', created_at, id LIMIT 1`,
    [PHONE_CALENDAR_PROVIDER],
  )
}

export function phoneConnectionOf([row]: readonly ConnectionRow[]): PhoneConnection | null {
  return row ? { ...row, settings: connectionSettingsOf(row.settings) } : null
}
