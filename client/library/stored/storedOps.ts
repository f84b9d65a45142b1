import type { OutboxOp } from '@fendles/core/wire/operations'
import { z } from 'zod'
import type { SqlRow } from '../../database/port'
import { bulk_ops, refused_writes } from '../../schema/deviceTables'
import { OP_ENTRY_TYPE } from '../../schema/syncStatements'
import { readStoredOp, type StoredOp } from '../../upload/storedOp'
import type { QueueEntry } from '../../writes/operations'
import { olderRows } from './olderRows'
import type { StoredLibrary } from './storedLibrary'

/** The sync engine's upload queue. */
export const QUEUE = 'ps_crud'

export async function readStoredOps(
  older: StoredLibrary,
  queue: readonly QueueEntry[],
): Promise<OutboxOp[]> {
  const rows = [
    ...(await olderRows(older, bulk_ops.name)),
    ...(await olderRows(older, refused_writes.name)),
  ]
  return [...queue.map(opOfEntry), ...rows.map(opOfRow)].flatMap(readableOp)
}

export function readableOp(op: StoredOp): OutboxOp[] {
  try {
    return [readStoredOp(op)]
  } catch {
    return []
  }
}

const queueEntrySchema: z.ZodType<QueueEntry> = z.object({
  id: z.string(),
  data: z.object({
    entity: z.string(),
    entity_id: z.string(),
    op: z.string(),
    payload: z.string(),
    client_updated_at: z.string(),
  }),
})

export async function readQueueEntries(older: StoredLibrary): Promise<QueueEntry[]> {
  const rows = await olderRows(older, QUEUE)
  return rows.flatMap(({ data }) => {
    try {
      const entry = JSON.parse(String(data))
      return entry.type === OP_ENTRY_TYPE ? [queueEntrySchema.parse(entry)] : []
    } catch {
      older.damagedTables.add(QUEUE)
      return []
    }
  })
}

export function opOfEntry({ id, data }: QueueEntry): StoredOp {
  const { entity, entity_id: entityId, op, payload, client_updated_at: clientUpdatedAt } = data
  return { opId: id, entity, entityId, op, payload, clientUpdatedAt }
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
