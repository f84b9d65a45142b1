import { connections, synced_records } from '@fendles/core/schema/calendarTables'
import { recordOf } from '@fendles/core/values/recordOf'
import { NOT_FOUND_CODE, THING_CHANGED_CODE } from '@fendles/core/wire/refusals'
import { columnsOf } from './columnsOf'
import {
  APPLIED,
  type OperationContext,
  type OpOf,
  type Outcome,
  Postponed,
  Refusal,
} from './outcome'

export function applyConnection(
  { rows, now, madeAt }: OperationContext,
  op: OpOf<'connection'>,
): Outcome {
  const { entityId: id, payload } = op
  const stored = rows.find(connections, id)
  const settings = payload.settings && {
    ...recordOf(JSON.parse(stored?.settings ?? '{}')),
    ...payload.settings,
  }
  const changes = { ...columnsOf(connections, { ...payload, settings }), updated_at: now }
  const { kind, provider } = payload
  if (stored) rows.update(connections, id, changes)
  else if (kind === undefined || provider === undefined) throw notConnected()
  else rows.insert(connections, { ...changes, id, kind, provider, created_at: madeAt })
  return APPLIED
}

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
  const changes = { ...columnsOf(synced_records, { ...payload, syncedFields }), updated_at: now }
  const { connectionId, localTable, localId } = payload
  if (stored) {
    rows.update(synced_records, id, changes)
  } else if (!connectionId || !localTable || !localId) {
    throw notConnected()
  } else {
    const place = { connection_id: connectionId, local_table: localTable, local_id: localId }
    rows.insert(synced_records, { ...changes, ...place, id, created_at: madeAt })
  }
  return APPLIED
}

function withFields(stored: string, fields: Record<string, unknown>): Record<string, unknown> {
  const merged = { ...recordOf(JSON.parse(stored)), ...fields }
  return Object.fromEntries(Object.entries(merged).filter(([, value]) => value !== null))
}

/** The phone's calendar must not get a change of an event that the library didn't take. */
function expectApplied({ answerTo }: OperationContext, opId: string): void {
  const answer = answerTo(opId)
  if (!answer) throw new Postponed()
  if (answer.result === 'applied') return
  throw new Refusal(THING_CHANGED_CODE, 'This event was changed on another device.')
}

function notConnected(): Refusal {
  return new Refusal(NOT_FOUND_CODE, 'This calendar is no longer connected.')
}
