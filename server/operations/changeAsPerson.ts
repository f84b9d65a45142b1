import type { AccountId } from '@fendles/core/ids/recordId'
import { newId } from '@fendles/core/ids/recordId'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { readSettings } from '../people/personSettings'
import { applyOperation } from './applyOperation'
import { noteChecklistsTouched } from './checklistsTouched'
import { mergeSides } from './merging/mergeSides'
import type { ChangeContext } from './outcome'

type Stamp = 'opId' | 'clientUpdatedAt'
type Unstamped<Op> = Op extends OutboxOp ? Omit<Op, Stamp> : never

/**
 * Does what a device of the person would have done with that operation, so that all that follows from
 * it follows here too. Throws what would have refused it.
 */
export function changeAsPerson(context: ChangeContext, change: Unstamped<OutboxOp>): void {
  const { rows, madeAt } = context
  const op = { ...change, opId: newId(), clientUpdatedAt: madeAt } as OutboxOp
  const asPerson = {
    ...context,
    zone: () => readSettings(rows.db, rows.account).timezone ?? 'UTC',
    merge: mergeSides,
    answerTo: () => undefined,
    // Others hear of it when their copies follow.
    touched: new Set<AccountId>(),
  }
  applyOperation(asPerson, op)
  noteChecklistsTouched(asPerson, op)
}
