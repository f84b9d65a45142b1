import type { OutboxOp } from '@fendles/core/wire/operations'
import type { PushResult } from '@fendles/core/wire/push'
import type { LibraryTransaction } from '../database/port'
import type { RefusalReason } from '../schema/deviceTables'

/** Why an operation was refused or can't be sent. */
export type Refusal = {
  reason: RefusalReason
  code?: string
  message?: string
  result?: PushResult
}

/**
 * Lets a feature react when operations are sent and when they leave the queue. Each step gets every
 * operation and ignores those of other features. The server's response is handled in the
 * transaction that removes the operations from the queue, so if a step fails, all these operations
 * stay queued.
 */
export type SettleStep = {
  /** Refuses an operation without sending it, because it depends on one that was refused. */
  refuseUnsent?(tx: LibraryTransaction, op: OutboxOp): Promise<Refusal | null>
  /**
   * Returns the operations in the form in which they should be sent now. Those left out are removed from the queue. The
   * others stay there in their original form.
   */
  bringUpToDate?(tx: LibraryTransaction, ops: readonly OutboxOp[]): Promise<readonly OutboxOp[]>
  /**
   * Called before each attempt to send. From now on, only the server's response tells whether the operations
   * took effect.
   */
  beforeSend?(tx: LibraryTransaction, ops: OutboxOp[]): Promise<void>
  /** The server has accepted or ignored the operation. */
  sent?(tx: LibraryTransaction, op: OutboxOp, result: PushResult): Promise<void>
  /**
   * Handles the refusal, for example by reverting the operation's local changes. The refusal itself is stored
   * separately.
   */
  refused?(tx: LibraryTransaction, op: OutboxOp, refusal: Refusal): Promise<void>
  /**
   * Called for operations that were sent, refused or left out, before they leave the queue. Gets all of them at once,
   * because there may be many.
   */
  ended?(tx: LibraryTransaction, ops: readonly OutboxOp[]): Promise<void>
  /** Whether to drop the refusal without telling the person, because they lose nothing. */
  isNoLoss?(op: OutboxOp): boolean
  /** The server hasn't accepted the operation yet. It stays queued and will be sent again. */
  postponed?(tx: LibraryTransaction, op: OutboxOp): Promise<void>
}
