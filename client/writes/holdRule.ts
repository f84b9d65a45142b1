import type { OutboxOp } from '@fendles/core/wire/operations'
import type { LibraryReader } from '../database/port'

/** What a feature asks of the order in which its operations reach the server. */
export type HoldRule = {
  /**
   * Whether `later` may leave only once the server has taken or refused `earlier`. Two such
   * operations never share a request, and `later` waits for as long as `earlier` does.
   */
  mustFollow?(later: OutboxOp, earlier: OutboxOp): boolean
  /** The ids of those that wait for something that comes by another way than as an operation. */
  findWaiting?(db: LibraryReader, ops: readonly OutboxOp[]): Promise<ReadonlySet<string>>
}
