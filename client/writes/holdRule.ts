import type { OutboxOp } from '@fendles/core/wire/operations'
import type { LibraryReader } from '../database/port'

/** Lets a feature control the order in which operations are sent. */
export type HoldRule = {
  /**
   * Whether `later` may only be sent once the server has accepted or refused `earlier`. Such operations are
   * never in the same request.
   */
  mustFollow?(later: OutboxOp, earlier: OutboxOp): boolean
  /**
   * Returns the ids of operations that have to wait for something outside their own queue, such as a note's text or an
   * operation in the other queue.
   */
  findWaiting?(db: LibraryReader, ops: readonly OutboxOp[]): Promise<ReadonlySet<string>>
}
