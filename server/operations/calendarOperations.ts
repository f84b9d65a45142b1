import { connections, synced_records } from '@fendles/core/schema/calendarTables'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { Sql } from '@fendles/core/schema/sql'
import { recordOf } from '@fendles/core/values/recordOf'
import type { ConnectionSettings } from '@fendles/core/wire/calendarConnection'
import { NOT_ALLOWED_CODE, NOT_FOUND_CODE, THING_CHANGED_CODE } from '@fendles/core/wire/refusals'
import {
  APPLIED,
  type OperationContext,
  type OpOf,
  type Outcome,
  Postponed,
  Refusal,
  STALE,
} from './outcome'
import { refuseLongValue } from './refuseLongChange'

export function applyConnection(context: OperationContext, op: OpOf<'connection'>): Outcome {
  const { rows, now, madeAt } = context
  const { entityId: id, payload } = op
  const stored = rows.find(connections, id)
  const { kind, provider = stored?.provider, readerDevice, status } = payload
  if (provider && readerDevice) refuseSecondReader(context, provider, readerDevice)
  // If the calendar has been disconnected, ignore a late report from the phone that reads it.
  const tellsOfReading = !readerDevice && (status === 'active' || status === 'error')
  if (tellsOfReading && stored?.status === 'disconnected') return STALE
  const settings = payload.settings && withSettings(stored?.settings ?? '{}', payload.settings)
  if (settings) refuseLongValue(settings)
  const changes = { ...columnsOf(connections, { ...payload, settings }), updated_at: now }
  if (stored) rows.update(connections, id, changes)
  else if (kind === undefined || provider === undefined) throw notConnected()
  else rows.insert(connections, { ...changes, id, kind, provider, created_at: madeAt })
  return APPLIED
}

/** If two phones read the same calendar, every event would exist twice. */
function refuseSecondReader({ rows }: OperationContext, provider: string, device: string): void {
  const others = rows.where(
    connections,
    Sql`"provider" = ? AND "reader_device" <> ? AND "status" <> 'disconnected' AND "deleted_at" IS NULL`,
    provider,
    device,
  )
  if (others.length === 0) return
  throw new Refusal(NOT_ALLOWED_CODE, 'Another phone’s calendar is already connected.')
}

/**
 * Devices only send the settings and the calendars that they changed. If two devices change the same one, the change
 * that arrives last wins; otherwise both changes are kept.
 */
function withSettings(stored: string, overrides: Partial<ConnectionSettings>) {
  const settings: Partial<ConnectionSettings> = JSON.parse(stored)
  const calendars = overrides.calendars && { ...settings.calendars, ...overrides.calendars }
  return { ...settings, ...overrides, ...(calendars && { calendars }) }
}

/** Stores which event of an outside calendar belongs to which event here, and what both last had in common. */
export function applySyncedRecord(context: OperationContext, op: OpOf<'synced_record'>): Outcome {
  const { rows, now, madeAt } = context
  const { entityId: id } = op
  if (op.op === 'delete') {
    rows.update(synced_records, id, { deleted_at: madeAt, updated_at: now })
    return APPLIED
  }
  const { requiresEntityOpId, ...payload } = op.payload
  if (requiresEntityOpId) expectApplied(context, requiresEntityOpId)
  const stored = rows.find(synced_records, id)
  const syncedFields =
    payload.syncedFields && withFields(stored?.synced_fields ?? '{}', payload.syncedFields)
  if (syncedFields) refuseLongValue(syncedFields)
  const changes = { ...columnsOf(synced_records, { ...payload, syncedFields }), updated_at: now }
  const { connectionId, localTable, localId } = payload
  if (stored) {
    rows.update(synced_records, id, changes)
  } else if (!connectionId || !localTable || !localId) {
    throw notConnected()
  } else {
    const copyKey = { connection_id: connectionId, local_table: localTable, local_id: localId }
    rows.insert(synced_records, { ...changes, ...copyKey, id, created_at: madeAt })
  }
  return APPLIED
}

function withFields(stored: string, fields: Record<string, unknown>): Record<string, unknown> {
  const merged = { ...recordOf(JSON.parse(stored)), ...fields }
  return Object.fromEntries(Object.entries(merged).filter(([, value]) => value !== null))
}

/** Throws if the change to the event wasn't applied, because its synced record wouldn't match. */
function expectApplied({ answerTo }: OperationContext, opId: string): void {
  const answer = answerTo(opId)
  if (!answer) throw new Postponed()
  if (answer.result === 'applied') return
  throw new Refusal(THING_CHANGED_CODE, 'This event was changed on another device.')
}

function notConnected(): Refusal {
  return new Refusal(NOT_FOUND_CODE, 'This calendar is no longer connected.')
}
