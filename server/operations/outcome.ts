import type { AccountId } from '@fendles/core/ids/recordId'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { PushResult } from '@fendles/core/wire/push'
import { SYNC_PUSH_NOT_STARTED_CODE } from '@fendles/core/wire/refusals'
import type { AccountRows } from '../storage/accountRows'
import type { Merged, Sides } from './merging/mergeSides'

export type OperationContext = {
  rows: AccountRows
  /** The same server time for everything that the operation changes. */
  now: string
  /**
   * When the person made the change, according to their device's clock. If that is more than a day ahead, the server's
   * time is used instead.
   */
  madeAt: string
  /** The person's time zone. UTC if it isn't known. */
  zone(): string
  merge(sides: Sides): Merged
  /** The result of an earlier operation of the same person. Undefined if there is none yet. */
  answerTo(opId: string): PushResult | undefined
  /** Other people whose rows were changed. Their devices are notified. */
  touched: Set<AccountId>
}

/** What is needed to change a person's rows, even outside of an operation. */
export type ChangeContext = Pick<OperationContext, 'rows' | 'now' | 'madeAt'>

export type OpOf<Name extends OutboxOp['entity']> = Extract<OutboxOp, { entity: Name }>

export type Outcome = Omit<PushResult, 'opId'>

export const APPLIED: Outcome = { result: 'applied' }

/** The row was changed elsewhere, so it stays as it is. */
export const STALE: Outcome = { result: 'stale' }

/** The device must send the operation again. */
export const NOT_STARTED: Outcome = { result: 'error', code: SYNC_PUSH_NOT_STARTED_CODE }

/** Refuses an operation for good. All its changes are rolled back. */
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

/** The operation can't be applied yet. The phone keeps it and sends it again. */
export class Postponed extends Error {
  override name = 'Postponed'
}
