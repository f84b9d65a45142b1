import { groupBy } from '@fendles/core/values/groupBy'
import type { LibraryReader } from '../database/port'
import { FIRST_ENTRIES_SQL, type Mark, readEntry } from '../schema/uploadQueue'
import type { Refusal } from '../writes/settleStep'
import type { QueuedOp, Unsendable } from './queuedOp'
import { readStoredOp } from './storedOp'

type QueueBatch = {
  ops: QueuedOp[]
  unsendable: Unsendable[]
  /** False if the queue may contain more. */
  isWhole: boolean
}

type Entry = { entry: number } & ReturnType<typeof readEntry>

export const ENTRIES_PER_READ = 400
const MAX_MESSAGE_CHARS = 500

/** Reads the first entries of the main queue without splitting a write. Null if the queue is empty. */
export async function readQueue(
  db: LibraryReader,
  now: string,
  minEntries = ENTRIES_PER_READ,
): Promise<QueueBatch | null> {
  const rows = await db.getAll<{ entry: number; tx_id: number; data: string }>(FIRST_ENTRIES_SQL, [
    minEntries - 1,
  ])
  if (rows.length === 0) return null

  const writes = groupBy(rows, ({ tx_id }) => tx_id)
  const batches = [...writes.values()].map((entries) =>
    readWrite(
      entries.map(({ entry, data }) => ({ entry, ...readEntry(data) })),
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
  // Marks only record which rows the write changed.
  const marks = entries.filter((entry) => 'mark' in entry)
  const write = { openOps: 0, marks: marks.map(({ entry }) => entry) }
  const ops: QueuedOp[] = []
  const unsendable: Unsendable[] = []
  for (const { entry, ...content } of entries) {
    if ('mark' in content) continue
    const { opId, entity, entityId, op, payload, clientUpdatedAt } = content.op
    const stored = {
      opId,
      entity: entity ?? 'unknown',
      entityId: entityId ?? 'unknown',
      op: op ?? 'upsert',
      payload: payload ?? '{}',
      clientUpdatedAt: clientUpdatedAt ?? now,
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
function changeWithoutOperation(
  marks: readonly { entry: number; mark: Mark }[],
  now: string,
): Unsendable {
  const [first] = marks
  const rows = marks.map(({ mark }) => `${mark.table} ${mark.id}`).join(', ')
  return {
    op: {
      opId: `never-queued-${first?.entry}`,
      entity: 'item',
      entityId: first?.mark.id ?? 'unknown',
      op: 'upsert',
      payload: JSON.stringify({
        _table: first?.mark.table,
        _marks: marks.map(({ mark }) => `${mark.change} ${mark.table} ${mark.id}`),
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
