import type { OutboxOp } from '@fendles/core/wire/operations'
import type { LibraryReader } from '../database/port'

/** Lets a feature control the order in which operations are sent. */
export type HoldRule = {
  /**
   * Whether `later` has to wait for the server's response to `earlier`. They are then sent in separate requests.
   */
  mustFollow?(later: OutboxOp, earlier: OutboxOp): boolean
  /**
   * Returns the ids of operations that can't be sent yet for other reasons. For example, the deletion of a note waits
   * while its text is being sent.
   */
  findWaiting?(db: LibraryReader, ops: readonly OutboxOp[]): Promise<ReadonlySet<string>>
}
