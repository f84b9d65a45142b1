import type { OutboxOp } from '@fendles/core/wire/operations'

/** What a feature asks of the order in which its operations reach the server. */
export type HoldRule = {
  /**
   * Whether `later` may leave only once the server has taken or refused `earlier`. Two such
   * operations never share a request, and `later` waits for as long as `earlier` does.
   */
  mustFollow(later: OutboxOp, earlier: OutboxOp): boolean
}
