import type { PushResult } from '@fendles/core/wire/push'
import type { AccountRows } from '../storage/accountRows'

/** What an operation works with: the sender's rows, and one time for all it changes. */
export type OperationContext = { rows: AccountRows; now: string }

/** The answer to an operation, before it gets the operation's id. */
export type Outcome = Omit<PushResult, 'opId'>

export const APPLIED: Outcome = { result: 'applied' }

/** Ends an operation for good; whatever it had changed is undone. */
export class Refusal extends Error {
  override name = 'Refusal'
  constructor(
    readonly code: string,
    message: string,
    readonly details: Pick<Outcome, 'currentCategoryIds' | 'membershipRevision'> = {},
  ) {
    super(message)
  }
}
