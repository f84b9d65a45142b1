import { Sql } from '@fendles/core/schema/sql'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { LibraryTransaction } from '../database/port'
import { JSON_LIST_SQL } from '../reads/makeRead'
import { MAIN_OPS_SQL, REMOVE_ENTRIES_SQL, type StoredOp } from '../schema/uploadQueue'
import type { Refusal } from '../writes/settleStep'

/** The main queue, which belongs to the sync engine, or the separate queue for bulk writes. */
export type Lane = 'main' | 'bulk'

/** An entry in the main queue, or an operation's id in the bulk queue. */
type Slot = number | string

export type QueuedOp = {
  op: OutboxOp
  /** What is sent instead of `op`, for example a new note with its latest text. */
  sentAs?: OutboxOp
  lane: Lane
  slot: Slot
  /** Null for bulk writes, which add nothing to the main queue. */
  write: QueuedWrite | null
}

/** The entries that one write added to the main queue. */
type QueuedWrite = {
  /** How many of the write's operations are still queued. */
  openOps: number
  /** Entries that only record which rows changed. Removed with the write's last operation. */
  marks: number[]
}

/** An operation that can't be sent, with its entries in the queue. */
export type Unsendable = { op: StoredOp; refusal: Refusal; slots: Slot[] }

/** Separates operations that are still queued from those that have been withdrawn since they were read. */
export async function separateWithdrawn(tx: LibraryTransaction, queued: QueuedOp[]) {
  const rows = await tx.getAll<{ slot: Slot }>(
    Sql`SELECT entry AS slot FROM ${MAIN_OPS_SQL} WHERE entry IN (SELECT value FROM json_each(?1))
    UNION ALL SELECT op_id FROM bulk_ops WHERE op_id IN (SELECT value FROM json_each(?1))`,
    [JSON.stringify(queued.map(({ slot }) => slot))],
  )
  const slots = new Set(rows.map(({ slot }) => slot))
  return {
    waiting: queued.filter(({ slot }) => slots.has(slot)),
    withdrawn: queued.filter(({ slot }) => !slots.has(slot)),
  }
}

export async function removeFromQueue(tx: LibraryTransaction, queued: QueuedOp[]): Promise<void> {
  const slots = queued.flatMap(({ slot, write }) => {
    if (write) write.openOps--
    return write?.openOps === 0 ? [slot, ...write.marks] : [slot]
  })
  await removeSlots(tx, slots)
  await tx.execute(Sql`DELETE FROM upload_attempts WHERE op_id IN ${JSON_LIST_SQL}`, [
    JSON.stringify(queued.map(({ op }) => op.opId)),
  ])
}

export async function removeSlots(tx: LibraryTransaction, slots: Slot[]): Promise<void> {
  const list = [JSON.stringify(slots)]
  await tx.execute(REMOVE_ENTRIES_SQL, list)
  await tx.execute(Sql`DELETE FROM bulk_ops WHERE op_id IN ${JSON_LIST_SQL}`, list)
}
