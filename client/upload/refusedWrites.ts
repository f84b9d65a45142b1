import type { OutboxOp } from '@fendles/core/wire/operations'
import type { LibraryTransaction } from '../database/port'
import { refused_writes } from '../schema/deviceTables'
import type { StoredOp } from '../schema/uploadQueue'
import { rowChangesIn } from '../writes/rowChanges'
import type { Refusal } from '../writes/settleStep'

export async function storeRefusal(
  tx: LibraryTransaction,
  { opId, entity, entityId, op, payload, clientUpdatedAt }: OutboxOp | StoredOp,
  { reason, code, message, result }: Refusal,
  refusedAt: string,
): Promise<void> {
  await rowChangesIn(tx).upsert(refused_writes, {
    op_id: opId,
    entity,
    entity_id: entityId,
    op,
    payload,
    client_updated_at: clientUpdatedAt,
    reason,
    code: code ?? null,
    message: message ?? null,
    result: result ?? null,
    refused_at: refusedAt,
  })
}
