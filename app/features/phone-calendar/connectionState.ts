import type { CalendarPermission } from '@fendles/client/phone-calendar/phoneCalendarPort'
import type { ReadingState } from '@fendles/client/phone-calendar/readingFacts'
import {
  type FailureWording,
  failureWording,
  readingWording,
  refreshedWording,
} from '@fendles/client/phone-calendar/readingWording'
import type { PhoneConnection } from '@fendles/client/reads/events/phoneConnection'
import { isCopyShapeTooNew } from '@fendles/core/events/phone-calendar/copyShape'

/** Undefined values aren't known yet. */
export type ConnectionFacts = {
  connection: PhoneConnection | null | undefined
  /** Whether this phone is the one that reads the calendar. */
  isReader: boolean | undefined
  permission: CalendarPermission | undefined
  reading: ReadingState | undefined
}

/** A connection whose calendar this phone reads itself. */
type LocalConnection = { connection: PhoneConnection; reading: ReadingState | undefined }

/** The state of the connection to the phone's calendar, as seen from this device. */
export type ConnectionState =
  | { kind: 'loading' }
  | { kind: 'not_connected' }
  /** The connected calendar is on another phone of this person. */
  | { kind: 'other_phone'; connection: PhoneConnection }
  | { kind: 'no_access'; permission: Exclude<CalendarPermission, 'allowed'> }
  | ({ kind: 'ready' } & LocalConnection)

export function connectionState(facts: ConnectionFacts): ConnectionState {
  const { connection, isReader, permission, reading } = facts
  if (connection === undefined) return { kind: 'loading' }
  if (connection === null || connection.status === 'disconnected') return { kind: 'not_connected' }
  if (isReader === false) return { kind: 'other_phone', connection }
  if (isReader === undefined || permission === undefined) return { kind: 'loading' }
  return permission === 'allowed'
    ? { kind: 'ready', connection, reading }
    : { kind: 'no_access', permission }
}

export type StatusLine =
  | { kind: 'loading' }
  | { kind: 'text'; text: string }
  | { kind: 'update_needed'; text: string }
  | ({ kind: 'failed' } & FailureWording)

export function statusLine(state: LocalConnection, now: number, zone: string): StatusLine {
  const trouble = troubleOf(state)
  if (trouble) return trouble
  const { reading } = state
  if (reading === undefined) return { kind: 'loading' }
  const text = reading.isReading
    ? readingWording(reading)
    : (refreshedWording(lastReadAt(state), now, zone) ?? 'Not refreshed yet')
  return { kind: 'text', text }
}

function troubleOf({ connection, reading }: LocalConnection): StatusLine | null {
  if (isCopyShapeTooNew(connection.copyShape)) {
    return { kind: 'update_needed', text: 'Update Fendles to keep Apple Calendar up to date.' }
  }
  // Don't show an old error while the calendar is being read again.
  if (!reading?.failure || reading.isReading) return null
  return { kind: 'failed', ...failureWording(reading.failure) }
}

/** When the calendar was last read completely. */
export function lastReadAt({ connection, reading }: LocalConnection): string | null {
  const { status, lastSyncedAt } = connection
  return reading?.finishedAt ?? (status === 'active' ? lastSyncedAt : null)
}

export function needsAttention(state: ConnectionState): boolean {
  return state.kind === 'no_access' || (state.kind === 'ready' && troubleOf(state) !== null)
}

export const NEEDS_ATTENTION = 'Needs attention'

/** The progress of the first reading, for a row in Settings. Later readings are too quick to show there. */
export function firstReadingWording(state: ConnectionState): string | null {
  if (state.kind !== 'ready' || state.connection.settings.firstReadAt !== null) return null
  return state.reading?.isReading ? readingWording(state.reading) : null
}
