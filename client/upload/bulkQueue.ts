import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../database/port'
import { STORED_OP_COLUMNS_SQL, type StoredOp } from '../schema/uploadQueue'
import { rowKeyOfOp, thingIdOfOp } from '../writes/operations'
import type { QueuedOp, Unsendable } from './queuedOp'
import { readStoredOp } from './storedOp'

export async function readBulkQueue(
  db: LibraryReader,
  limit: number,
): Promise<{ ops: QueuedOp[]; unsendable: Unsendable[] }> {
  const rows = await db.getAll<StoredOp>(
    Sql`SELECT ${STORED_OP_COLUMNS_SQL} FROM bulk_ops ORDER BY created_at, op_id LIMIT ?`,
    [limit],
  )
  const ops = rows.flatMap((row) => readBulkRow(row) ?? [])
  const readable = new Set(ops.map(({ slot }) => slot))
  const unreadable = rows.filter(({ opId }) => !readable.has(opId))
  return { ops, unsendable: unreadable.map(unsendableRow) }
}

type KeyedOp = StoredOp & { event_key: string | null; row_key: string | null }

/**
 * Adds operations from the bulk queue that must be sent before `ops`, because they are earlier changes to the same
 * things or calendar connections.
 */
export async function withEarlierBulkOps(db: LibraryReader, ops: QueuedOp[]): Promise<QueuedOp[]> {
  const keys = [...new Set(ops.flatMap(keysOf))]
  if (keys.length === 0) return ops
  const rows = await db.getAll<KeyedOp>(
    Sql`SELECT ${STORED_OP_COLUMNS_SQL}, event_key, row_key FROM bulk_ops
    WHERE event_key IN (SELECT value FROM json_each(?1))
      OR row_key IN (SELECT value FROM json_each(?1)) ORDER BY created_at, op_id`,
    [JSON.stringify(keys)],
  )
  const waiting = new Set(rows)
  return ops.flatMap((queued) => {
    const queuedKeys = keysOf(queued)
    // Ids begin with the time, so a smaller id means an earlier operation.
    const earlier = [...waiting].filter(
      ({ opId, event_key, row_key }) =>
        opId < queued.op.opId && queuedKeys.some((key) => key === event_key || key === row_key),
    )
    for (const row of earlier) waiting.delete(row)
    return [...earlier.flatMap((row) => readBulkRow(row) ?? []), queued]
  })
}

function keysOf({ op }: QueuedOp): string[] {
  return [thingIdOfOp(op), rowKeyOfOp(op)].filter((key) => key !== null)
}

function readBulkRow(row: StoredOp): QueuedOp | null {
  try {
    return { op: readStoredOp(row), lane: 'bulk', slot: row.opId, write: null }
  } catch {
    return null
  }
}

function unsendableRow(op: StoredOp): Unsendable {
  const message = 'A stored bulk change could not be read.'
  return { op, refusal: { reason: 'not_understood', message }, slots: [op.opId] }
}
