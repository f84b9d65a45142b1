import { THING_CHANGED_CODE } from '@fendles/core/wire/refusals'
import type { TaskDocumentReceipt } from '@fendles/core/wire/taskReceipts'
import { tickBoxes } from '../notes/taskReceipts'
import { noteOf } from './noteOf'
import { changedTimes, refuseTooLong } from './noteOperations'
import { type OperationContext, type OpOf, type Outcome, Refusal, STALE } from './outcome'
import { applyThing } from './thingOperations'

type TaskAction = OpOf<'task_action'>

/** Ticks tasks and the boxes of their lines: all of it, or nothing if one of them is refused. */
export function applyTaskAction(context: OperationContext, action: TaskAction): Outcome {
  const { operations } = action.payload
  const taskIds = operations.filter((op) => op.entity === 'entity').map((op) => op.entityId)
  const taskDocuments: TaskDocumentReceipt[] = []
  for (const op of operations) {
    if (op.entity === 'item') {
      const { content, contentBase: base = null } = op.payload
      if (content === undefined) continue
      refuseTooLong(op.payload)
      // A tick is no reason to bring a deleted note back.
      const note = noteOf(context, op.entityId)
      const { edits } = context.merge({ base, stored: note.content, wanted: content })
      const row = changedTimes(context, note)
      taskDocuments.push(tickBoxes(context, note, { actionId: action.opId, taskIds, edits, row }))
    }
    // Devices know the ticks of one action by the action's own id.
    else if (applyThing(context, { ...op, opId: action.opId }) === STALE) {
      throw new Refusal(THING_CHANGED_CODE, 'One of these tasks was deleted on another device.')
    }
  }
  return { result: 'applied', taskDocuments }
}
