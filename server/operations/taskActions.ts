import { THING_CHANGED_CODE } from '@fendles/core/wire/refusals'
import { noteOf } from './noteOf'
import { changeNote } from './noteOperations'
import { APPLIED, type OperationContext, type OpOf, type Outcome, Refusal, STALE } from './outcome'
import { applyThing } from './thingOperations'

/** Ticks tasks and the boxes of their lines: all of it, or nothing if one of them is refused. */
export function applyTaskAction(context: OperationContext, action: OpOf<'task_action'>): Outcome {
  for (const op of action.payload.operations) {
    // A tick is no reason to bring a deleted note back.
    if (op.entity === 'item') changeNote(context, noteOf(context, op.entityId), op.payload)
    // Devices know the ticks of one action by the action's own id.
    else if (applyThing(context, { ...op, opId: action.opId }) === STALE) {
      throw new Refusal(THING_CHANGED_CODE, 'One of these tasks was deleted on another device.')
    }
  }
  return APPLIED
}
