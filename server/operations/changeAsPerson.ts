import type { AccountId } from '@fendles/core/ids/recordId'
import { newId } from '@fendles/core/ids/recordId'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { zoneOfPerson } from '../people/personSettings'
import { applyOperation } from './applyOperation'
import { mergeSides } from './merging/mergeSides'
import type { ChangeContext } from './outcome'

type Stamp = 'opId' | 'clientUpdatedAt'
type Unstamped<Op> = Op extends OutboxOp ? Omit<Op, Stamp> : never

/**
 * Applies an operation on the server as if one of the person's devices had sent it. Throws if the operation would have
 * been refused.
 */
export function changeAsPerson(context: ChangeContext, change: Unstamped<OutboxOp>): void {
  const { rows, madeAt } = context
  const op = { ...change, opId: newId(), clientUpdatedAt: madeAt } as OutboxOp
  const asPerson = {
    ...context,
    zone: () => zoneOfPerson(rows.db, rows.account),
    merge: mergeSides,
    answerTo: () => undefined,
    // Nobody reads this set. Other people's devices are notified later, when their copies of this
    // person's shared notes are updated.
    touched: new Set<AccountId>(),
  }
  applyOperation(asPerson, op)
}
