import { Sql } from '@fendles/core/schema/sql'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { parseWireOp } from '../writes/operations'

/** An operation as the library keeps it, perhaps since an earlier version of the app. */
export type StoredOp = {
  opId: string
  entity: string
  entityId: string
  op: string
  /** As JSON text. */
  payload: string
  clientUpdatedAt: string
}

/** Reads a `StoredOp` from the bulk lane or from the refused operations. */
export const STORED_OP_COLUMNS_SQL = Sql`op_id AS opId, entity, entity_id AS entityId, op, payload, client_updated_at AS clientUpdatedAt`

/** Fails when nobody can read it any more. */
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
    // This version may know a field no longer. The others still count.
    { dropUnknownFields: true },
  )
}
