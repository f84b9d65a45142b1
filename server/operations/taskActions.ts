import { applyNote } from './noteOperations'
import { APPLIED, type OperationContext, type OpOf, type Outcome } from './outcome'
import { applyThing } from './thingOperations'

/** Ticks tasks and the boxes of their lines: all of it, or nothing if one of them is refused. */
export function applyTaskAction(context: OperationContext, action: OpOf<'task_action'>): Outcome {
  for (const op of action.payload.operations) {
    if (op.entity === 'item') applyNote(context, op)
    // Devices know the ticks of one action by the action's own id.
    else applyThing(context, { ...op, opId: action.opId })
  }
  return APPLIED
}
