import { columnsOf } from '@fendles/core/schema/columnsOf'
import { recordings } from '@fendles/core/schema/noteTables'
import { bringBack } from './noteDeletion'
import { noteOf } from './noteOf'
import { APPLIED, type OperationContext, type OpOf, type Outcome } from './outcome'

/** The sound itself comes by its own road. */
export function applyRecording(context: OperationContext, op: OpOf<'recording'>): Outcome {
  const { rows, now, madeAt } = context
  const { entityId: id } = op
  if (op.op === 'delete') {
    rows.update(recordings, id, { deleted_at: madeAt, updated_at: now })
    return APPLIED
  }
  const details = columnsOf(recordings, op.payload)
  const there = rows.find(recordings, id)
  if (there) {
    // A device that was offline may still name a speaker in a recording that is gone. The name is
    // kept, and the recording stays deleted.
    const isBack = there.deleted_at !== null && there.deleted_at < madeAt
    rows.update(recordings, id, {
      ...details,
      updated_at: now,
      ...(isBack && { deleted_at: null }),
    })
    return APPLIED
  }
  const item_id = noteOf(context, op.payload.itemId).id
  rows.insert(recordings, { ...details, id, item_id, created_at: madeAt, updated_at: now })
  bringBack(context, item_id)
  return APPLIED
}
