import type { OutboxOp } from '@fendles/core/wire/operations'
import type { StoredOp } from '../schema/uploadQueue'
import { parseWireOp } from '../writes/operations'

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
