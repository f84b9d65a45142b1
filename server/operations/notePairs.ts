import { note_pairs } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { orderNotePair } from '@fendles/core/wire/notePairs'
import { NOT_VALID_CODE } from '@fendles/core/wire/refusals'
import { noteOf } from './noteOf'
import { APPLIED, type OperationContext, type OpOf, type Outcome, Refusal } from './outcome'

/** Stores whether the person linked two notes or said that they aren't related. */
export function applyNotePair(context: OperationContext, op: OpOf<'note_pair'>): Outcome {
  const { rows, now, madeAt } = context
  const { otherItemId: otherId, kind } = op.payload
  const { noteA, noteB } = orderNotePair(
    noteOf(context, op.entityId).id,
    noteOf(context, otherId).id,
  )
  if (noteA === noteB) throw new Refusal(NOT_VALID_CODE, 'A note can’t be linked with itself.')
  const id = pairId(noteA, noteB)
  if (op.op === 'upsert') {
    const times = { created_at: madeAt, updated_at: now, deleted_at: null }
    rows.save(note_pairs, { id, item_a: noteA, item_b: noteB, kind, ...times })
  } else if (rows.find(note_pairs, id)?.kind === kind) {
    // Removes the pair, unless another device has changed its `kind` since.
    rows.update(note_pairs, id, { deleted_at: madeAt, updated_at: now })
  }
  return APPLIED
}
