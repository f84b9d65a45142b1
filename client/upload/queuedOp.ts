import { Sql } from '@fendles/core/schema/sql'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { LibraryTransaction } from '../database/port'
import { JSON_LIST_SQL } from '../reads/makeRead'
import type { Refusal } from '../writes/settleStep'
import type { StoredOp } from './storedOp'

/** The sync engine's queue, or the one of bulk writes beside it. */
export type Lane = 'main' | 'bulk'

/** The number of an entry in the sync engine's queue; in the bulk lane an operation's id. */
export type Slot = number | string

/** An operation on its way to the server. */
export type QueuedOp = {
  op: OutboxOp
  /** What it says by now, once it leaves. */
  sentAs?: OutboxOp
  lane: Lane
  slot: Slot
  /** Null in the bulk lane, whose writes mark no rows. */
  write: QueuedWrite | null
}

/** What one write put into the sync engine's queue. */
type QueuedWrite = {
  /** How many of its operations are still there. */
  openOps: number
  /** The entries that mark changed rows. They leave with the last operation. */
  marks: number[]
}

/** What no server could take, with all that it has in a queue. */
export type Unsendable = { op: StoredOp; refusal: Refusal; slots: Slot[] }

/** Parts what still waits from what the person has taken back since it was read. */
export async function partWithdrawn(tx: LibraryTransaction, queued: QueuedOp[]) {
  const rows = await tx.getAll<{ slot: Slot }>(
    Sql`SELECT id AS slot FROM ps_crud WHERE id IN (SELECT value FROM json_each(?1))
    UNION ALL SELECT op_id FROM bulk_ops WHERE op_id IN (SELECT value FROM json_each(?1))`,
    [JSON.stringify(queued.map(({ slot }) => slot))],
  )
  const slots = new Set(rows.map(({ slot }) => slot))
  return {
    waiting: queued.filter(({ slot }) => slots.has(slot)),
    withdrawn: queued.filter(({ slot }) => !slots.has(slot)),
  }
}

/** Also takes out the marks of writes that have no other operation left. */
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
  await tx.execute(Sql`DELETE FROM ps_crud WHERE id IN ${JSON_LIST_SQL}`, list)
  await tx.execute(Sql`DELETE FROM bulk_ops WHERE op_id IN ${JSON_LIST_SQL}`, list)
}
