import { Sql } from '@fendles/core/schema/sql'
import { groupBy } from '@fendles/core/values/groupBy'
import type { LibraryReader } from '../database/port'
import { OP_ENTRY_TYPE } from '../schema/syncStatements'
import type { Refusal } from '../writes/settleStep'
import type { QueuedOp, Unsendable } from './queuedOp'
import { readStoredOp } from './storedOp'

type QueueBatch = {
  ops: QueuedOp[]
  unsendable: Unsendable[]
  /** False if the queue may contain more. */
  isWhole: boolean
}

/** An entry in the queue: an operation, or the mark of a changed row. */
type Entry = {
  entry: number
  op: string
  type: string
  id: string
  data?: {
    entity?: string
    entity_id?: string
    op?: string
    payload?: string
    client_updated_at?: string
  }
}

export const ENTRIES_PER_READ = 400
const MAX_MESSAGE_CHARS = 500

/** Reads the first entries of the sync engine's queue without splitting a write. Null if the queue is empty. */
export async function readQueue(
  db: LibraryReader,
  now: string,
  minEntries = ENTRIES_PER_READ,
): Promise<QueueBatch | null> {
  const rows = await db.getAll<{ id: number; tx_id: number; data: string }>(
    Sql`WITH last AS (SELECT id, tx_id FROM ps_crud ORDER BY id LIMIT 1 OFFSET ?)
    SELECT id, tx_id, data FROM ps_crud WHERE id < ifnull(
      (SELECT min(p.id) FROM ps_crud p, last WHERE p.id > last.id AND p.tx_id != last.tx_id),
      9e18) ORDER BY id`,
    [minEntries - 1],
  )
  if (rows.length === 0) return null

  const writes = groupBy(rows, ({ tx_id }) => tx_id)
  const batches = [...writes.values()].map((entries) =>
    readWrite(
      entries.map(({ id, data }) => ({ ...JSON.parse(data), entry: id })),
      now,
    ),
  )
  return {
    ops: batches.flatMap(({ ops }) => ops),
    unsendable: batches.flatMap(({ unsendable }) => unsendable),
    isWhole: rows.length < minEntries,
  }
}

function readWrite(entries: Entry[], now: string): Omit<QueueBatch, 'isWhole'> {
  const marks = entries.filter(({ type }) => type !== OP_ENTRY_TYPE)
  const write = { openOps: 0, marks: marks.map(({ entry }) => entry) }
  const ops: QueuedOp[] = []
  const unsendable: Unsendable[] = []
  for (const { type, id: opId, entry, data } of entries) {
    if (type !== OP_ENTRY_TYPE) continue
    const stored = {
      opId,
      entity: data?.entity ?? 'unknown',
      entityId: data?.entity_id ?? 'unknown',
      op: data?.op ?? 'upsert',
      payload: data?.payload ?? '{}',
      clientUpdatedAt: data?.client_updated_at ?? now,
    }
    try {
      ops.push({ op: readStoredOp(stored), lane: 'main', slot: entry, write })
    } catch (error) {
      const message = error instanceof Error ? error.message.slice(0, MAX_MESSAGE_CHARS) : undefined
      const refusal: Refusal = {
        reason: 'not_understood',
        message: message || 'Unreadable change.',
      }
      unsendable.push({ op: stored, refusal, slots: [entry] })
    }
  }
  write.openOps = ops.length
  if (ops.length === 0 && unsendable.length === 0)
    unsendable.push(changeWithoutOperation(marks, now))
  // Marks are removed with the last operation of their write. If no operation can be sent, they are removed with the
  // last unsendable one.
  if (ops.length === 0) unsendable.at(-1)?.slots.push(...write.marks)
  return { ops, unsendable }
}

/** Reports rows that were changed without an operation. The server would never learn about these changes. */
function changeWithoutOperation(marks: Entry[], now: string): Unsendable {
  const [first] = marks
  const rows = marks.map(({ type, id }) => `${type} ${id}`).join(', ')
  return {
    op: {
      opId: `never-queued-${first?.entry}`,
      entity: 'item',
      entityId: first?.id ?? 'unknown',
      op: 'upsert',
      payload: JSON.stringify({
        _table: first?.type,
        _marks: marks.map(({ op, type, id }) => `${op} ${type} ${id}`),
      }),
      clientUpdatedAt: now,
    },
    refusal: {
      reason: 'never_queued',
      message: `Rows changed on this device and no change was queued: ${rows}`,
    },
    slots: [],
  }
}
