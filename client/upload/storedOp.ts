import { Sql } from '@fendles/core/schema/sql'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { parseWireOp } from '../writes/operations'

/** An operation as stored in the library, possibly by an earlier version of the app. */
export type StoredOp = {
  opId: string
  entity: string
  entityId: string
  op: string
  /** JSON. */
  payload: string
  clientUpdatedAt: string
}

/** Selects a `StoredOp` from `bulk_ops` or `refused_writes`. */
export const STORED_OP_COLUMNS_SQL = Sql`op_id AS opId, entity, entity_id AS entityId, op, payload, client_updated_at AS clientUpdatedAt`

/** Throws if the operation can't be read. */
export function readStoredOp({
  opId,
  entity,
  entityId,
  op,
  payload,
  clientUpdatedAt,
}: StoredOp): OutboxOp {
  return parseWireOp(
    { opId, entity, entityId, op, payload: JSON.parse(payload), clientUpdatedAt },
    // Drop fields that this version no longer knows.
    { dropUnknownFields: true },
  )
}
