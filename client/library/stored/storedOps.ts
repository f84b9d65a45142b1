import type { OutboxOp } from '@fendles/core/wire/operations'
import { z } from 'zod'
import type { SqlRow } from '../../database/port'
import { bulk_ops, refused_writes } from '../../schema/deviceTables'
import { MAIN_QUEUE, readEntry, type StoredOp } from '../../schema/uploadQueue'
import { readStoredOp } from '../../upload/storedOp'
import { olderRows } from './olderRows'
import type { StoredLibrary } from './storedLibrary'

export async function readStoredOps(
  older: StoredLibrary,
  queue: readonly StoredOp[],
): Promise<OutboxOp[]> {
  const rows = [
    ...(await olderRows(older, bulk_ops.name)),
    ...(await olderRows(older, refused_writes.name)),
  ]
  return [...queue, ...rows.map(opOfRow)].flatMap(readableOp)
}

/** Returns an empty list if the operation can't be read. */
export function readableOp(op: StoredOp): OutboxOp[] {
  try {
    return [readStoredOp(op)]
  } catch {
    return []
  }
}

const storedOpSchema: z.ZodType<StoredOp> = z.object({
  opId: z.string(),
  entity: z.string(),
  entityId: z.string(),
  op: z.string(),
  payload: z.string(),
  clientUpdatedAt: z.string(),
})

export async function readMainQueue(older: StoredLibrary): Promise<StoredOp[]> {
  const rows = await olderRows(older, MAIN_QUEUE)
  return rows.flatMap(({ data }) => {
    try {
      const entry = readEntry(String(data))
      return 'op' in entry ? [storedOpSchema.parse(entry.op)] : []
    } catch {
      older.damagedTables.add(MAIN_QUEUE)
      return []
    }
  })
}

export function opOfRow(row: SqlRow): StoredOp {
  return {
    opId: String(row.op_id),
    entity: String(row.entity),
    entityId: String(row.entity_id),
    op: String(row.op),
    payload: String(row.payload),
    clientUpdatedAt: String(row.client_updated_at),
  }
}
