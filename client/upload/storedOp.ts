import { Sql } from '@fendles/core/schema/sql'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { parseWireOp } from '../writes/operations'

/** An operation as stored in the library, possibly by an earlier version of the app. */
export type StoredOp = {
  opId: string
  entity: string
  entityId: string
  op: string
  payload: string
  clientUpdatedAt: string
}

export const STORED_OP_COLUMNS_SQL = Sql`op_id AS opId, entity, entity_id AS entityId, op, payload, client_updated_at AS clientUpdatedAt`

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
    { dropUnknownFields: true },
  )
}
