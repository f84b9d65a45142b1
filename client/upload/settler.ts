import { isoNow } from '@fendles/core/dates/rowTime'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { LibraryDatabase, LibraryTransaction } from '../database/port'
import { rowsTouchedByOp } from '../writes/rowsTouchedByOp'
import { markRowsForServerCopy, REFUSED_PLACE } from '../writes/serverCopies'
import type { Refusal, SettleStep } from '../writes/settleStep'
import { type Outcome, outcomeOf } from './outcomeOf'
import type { AnsweredOp } from './pushSender'
import {
  type QueuedOp,
  removeFromQueue,
  removeSlots,
  separateWithdrawn,
  type Unsendable,
} from './queuedOp'
import { storeRefusal } from './refusedWrites'

/**
 * An operation is refused after this many failures. Problems such as a full disk on the server don't count, because
 * they make the whole request fail.
 */
const MAX_ATTEMPTS = 10

/**
 * Settles operations after the server's response. All consequences are written in the transaction that removes
 * the operation from its queue, so that no response is lost or processed twice after a crash.
 */
export function createSettler(db: LibraryDatabase, steps: SettleStep[]) {
  async function refuse(tx: LibraryTransaction, queued: QueuedOp, refusal: Refusal) {
    const { op } = queued
    for (const step of steps) await step.refused?.(tx, op, refusal)
    if (!steps.some((step) => step.isNoLoss?.(op))) await storeRefusal(tx, op, refusal, isoNow())
    // Undoes the change on this device.
    const rows = rowsTouchedByOp(op)
    const refusedPlaces = rows
      .filter(({ table }) => table === noteFilings.name || table === fendles.name)
      .map(({ id }) => ({ table: REFUSED_PLACE, id }))
    await markRowsForServerCopy(tx, [...rows, ...refusedPlaces])
  }

  async function end(tx: LibraryTransaction, queued: QueuedOp[]): Promise<void> {
    if (queued.length === 0) return
    const ops = queued.map(({ op }) => op)
    for (const step of steps) await step.ended?.(tx, ops)
    await removeFromQueue(tx, queued)
  }

  async function refusalWithoutSending(
    tx: LibraryTransaction,
    op: OutboxOp,
  ): Promise<Refusal | null> {
    for (const step of steps) {
      const refusal = await step.refuseUnsent?.(tx, op)
      if (refusal) return refusal
    }
    return null
  }

  async function bringUpToDate(
    tx: LibraryTransaction,
    queued: readonly OutboxOp[],
  ): Promise<Map<string, OutboxOp>> {
    let ops = queued
    for (const step of steps) ops = (await step.bringUpToDate?.(tx, ops)) ?? ops
    return new Map(ops.map((op) => [op.opId, op]))
  }

  async function settleOne(tx: LibraryTransaction, queued: QueuedOp, outcome: Outcome) {
    const { op } = queued
    switch (outcome.kind) {
      case 'sent':
        for (const step of steps) await step.sent?.(tx, op, outcome.result)
        return true
      case 'refused':
        await refuse(tx, queued, outcome.refusal)
        return true
      case 'postponed': {
        const { counts, result } = outcome
        const attempts = counts ? await countAttempt(tx, queued, result.message) : 0
        if (attempts >= MAX_ATTEMPTS) {
          await refuse(tx, queued, { reason: 'server_error', message: result.message, result })
          return true
        }
        for (const step of steps) await step.postponed?.(tx, op)
        return false
      }
    }
  }

  return {
    /** Returns the operations to send, with `sentAs` set. Removes the others from the queue. */
    prepare(queued: QueuedOp[]): Promise<QueuedOp[]> {
      return db.writeTransaction(async (tx) => {
        const { waiting, withdrawn } = await separateWithdrawn(tx, queued)
        const ended = [...withdrawn]
        const allowed: QueuedOp[] = []
        for (const one of waiting) {
          const refusal = await refusalWithoutSending(tx, one.op)
          if (refusal) {
            await refuse(tx, one, refusal)
            ended.push(one)
          } else allowed.push(one)
        }
        const upToDate = await bringUpToDate(
          tx,
          allowed.map(({ op }) => op),
        )
        const ready = allowed.flatMap((one) => {
          const sentAs = upToDate.get(one.op.opId)
          if (!sentAs) ended.push(one)
          return sentAs ? [{ ...one, sentAs }] : []
        })
        await end(tx, ended)
        const ops = ready.map(({ op }) => op)
        for (const step of steps) await step.beforeSend?.(tx, ops)
        return ready
      })
    },

    refuseUnsendable(unsendable: Unsendable[]): Promise<void> {
      return db.writeTransaction(async (tx) => {
        for (const { op, refusal } of unsendable) await storeRefusal(tx, op, refusal, isoNow())
        await removeSlots(
          tx,
          unsendable.flatMap(({ slots }) => slots),
        )
      })
    },

    /** Returns the operations that have to be sent again. */
    settle(answered: AnsweredOp[]): Promise<OutboxOp[]> {
      return db.writeTransaction(async (tx) => {
        const settled: QueuedOp[] = []
        const postponed: OutboxOp[] = []
        for (const { queued, answer } of answered) {
          const isSettled = await settleOne(tx, queued, outcomeOf(queued.op, answer))
          if (isSettled) settled.push(queued)
          else postponed.push(queued.op)
        }
        await end(tx, settled)
        return postponed
      })
    },
  }
}

async function countAttempt(
  tx: LibraryTransaction,
  { op, lane }: QueuedOp,
  message: string | undefined,
): Promise<number> {
  const table = lane === 'bulk' ? Sql`bulk_ops` : Sql`upload_attempts`
  if (lane !== 'bulk') {
    await tx.execute(Sql`INSERT OR IGNORE INTO upload_attempts (op_id) VALUES (?)`, [op.opId])
  }
  await tx.execute(
    Sql`UPDATE ${table} SET attempts = attempts + 1, last_error = ? WHERE op_id = ?`,
    [message ?? null, op.opId],
  )
  const sql = Sql`SELECT attempts FROM ${table} WHERE op_id = ?`
  return (await tx.get<{ attempts: number }>(sql, [op.opId]))?.attempts ?? 1
}
