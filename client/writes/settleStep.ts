import type { OutboxOp } from '@fendles/core/wire/operations'
import type { PushResult } from '@fendles/core/wire/push'
import type { LibraryTransaction } from '../database/port'
import type { RefusalReason } from '../schema/deviceTables'

/** Why an operation will never be sent again. */
export type Refusal = {
  reason: RefusalReason
  code?: string
  message?: string
  /** The server's answer, when there was one. */
  result?: PushResult
}

/**
 * What a feature does when operations leave and end. The steps run in the transaction that takes
 * the operations out of the queue, so a failing one leaves all of them queued. They get every
 * operation and look after their own.
 */
export type SettleStep = {
  /** Why an operation needn't leave at all: what it builds on was refused, so it would be as well. */
  refusedBefore?(tx: LibraryTransaction, op: OutboxOp): Promise<Refusal | null>
  /**
   * Gives the operations as they are to leave, without those that have nothing left to say. The queue
   * keeps them as they were.
   */
  bringUpToDate?(tx: LibraryTransaction, ops: readonly OutboxOp[]): Promise<readonly OutboxOp[]>
  /** From here on, only the server's answer tells whether these took effect. Comes at each try. */
  leaving?(tx: LibraryTransaction, ops: OutboxOp[]): Promise<void>
  /** The server has it, or has something newer. */
  sent?(tx: LibraryTransaction, op: OutboxOp, result: PushResult): Promise<void>
  /** Puts back what the operation had changed here; the refusal itself is kept for the person. */
  refused?(tx: LibraryTransaction, op: OutboxOp, refusal: Refusal): Promise<void>
  /** They leave the queue, however they ended. All at once: there may be many. */
  ended?(tx: LibraryTransaction, ops: readonly OutboxOp[]): Promise<void>
  /** Whether the person needn't hear of the refusal, because nothing of theirs is lost with it. */
  isNoLoss?(op: OutboxOp): boolean
  /** The server didn't take it yet: it stays queued and is sent again. */
  postponed?(tx: LibraryTransaction, op: OutboxOp): Promise<void>
}
