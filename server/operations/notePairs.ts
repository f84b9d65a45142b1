import { note_pairs } from '@fendles/client/schema/noteTables'
import { pairId } from '@fendles/client/schema/pairId'
import { orderNotePair } from '@fendles/core/wire/notePairs'
import { NOT_VALID_CODE } from '@fendles/core/wire/refusals'
import { noteOf } from './noteOf'
import { APPLIED, type OperationContext, type OpOf, type Outcome, Refusal } from './outcome'

/** The person links two notes, or says that they have nothing to do with each other. */
export function applyNotePair(context: OperationContext, op: OpOf<'note_pair'>): Outcome {
  const { rows, now, madeAt } = context
  const { otherItemId, kind } = op.payload
  const { itemA, itemB } = orderNotePair(
    noteOf(context, op.entityId).id,
    noteOf(context, otherItemId).id,
  )
  if (itemA === itemB) throw new Refusal(NOT_VALID_CODE, 'A note can’t be linked with itself.')
  const id = pairId(itemA, itemB)
  if (op.op === 'upsert') {
    const times = { created_at: madeAt, updated_at: now, deleted_at: null }
    rows.save(note_pairs, { id, item_a: itemA, item_b: itemB, kind, ...times })
  } else if (rows.find(note_pairs, id)?.kind === kind) {
    rows.update(note_pairs, id, { deleted_at: madeAt, updated_at: now })
  }
  return APPLIED
}
