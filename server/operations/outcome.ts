import type { AccountId } from '@fendles/core/ids/recordId'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { PushResult } from '@fendles/core/wire/push'
import { SYNC_PUSH_NOT_STARTED_CODE } from '@fendles/core/wire/refusals'
import type { AccountRows } from '../storage/accountRows'
import type { Merged, Sides } from './merging/mergeSides'

/** What an operation works with. */
export type OperationContext = {
  rows: AccountRows
  /** One server time for all that the operation changes. */
  now: string
  /** When the person made the change, by the clock of their device. */
  madeAt: string
  /** The time zone that the person was last in; UTC until their device has told. */
  zone(): string
  merge(sides: Sides): Merged
  /** How an earlier operation of the same person ended; undefined while it hasn't. */
  answerTo(opId: string): PushResult | undefined
  /** The other people whose rows the operation changes. Their devices are told. */
  touched: Set<AccountId>
}

/** What it takes to change rows in somebody's name, with an operation or without. */
export type ChangeContext = Pick<OperationContext, 'rows' | 'now' | 'madeAt'>

export type OpOf<Name extends OutboxOp['entity']> = Extract<OutboxOp, { entity: Name }>

/** The answer to an operation, before it gets the operation's id. */
export type Outcome = Omit<PushResult, 'opId'>

export const APPLIED: Outcome = { result: 'applied' }

/** The row was changed elsewhere since, so it stays as it is. */
export const STALE: Outcome = { result: 'stale' }

/** The device sends the operation again. */
export const NOT_STARTED: Outcome = { result: 'error', code: SYNC_PUSH_NOT_STARTED_CODE }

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

/** The operation can't be done yet: the phone keeps it and sends it again. */
export class Postponed extends Error {
  override name = 'Postponed'
}
