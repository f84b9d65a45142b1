import { columnsOf } from '@fendles/core/schema/columnsOf'
import { note_looks } from '@fendles/core/schema/noteTables'
import { NOTE_LOOK_REFUSED_CODE } from '@fendles/core/wire/refusals'
import * as Y from 'yjs'
import { noteRights } from '../sharing/rights'
import { APPLIED, type OperationContext, type OpOf, type Outcome, Refusal } from './outcome'

/** An empty Yjs update, in base64. */
const NOTHING_SEEN = 'AAA='

/** Combines what the person has seen of a note on different devices. */
export function applyNoteLook({ rows, now }: OperationContext, op: OpOf<'note_look'>): Outcome {
  const { entityId: id } = op
  if (!noteRights(rows.db, rows.account, id)) {
    throw new Refusal(NOTE_LOOK_REFUSED_CODE, 'This note isn’t shared with you.')
  }
  const earlier = rows.find(note_looks, id)
  const { looked_at } = columnsOf(note_looks, op.payload)
  rows.save(note_looks, {
    id,
    user_id: rows.account,
    note_id: id,
    state: mergedLook(earlier?.state ?? NOTHING_SEEN, op.payload.state),
    looked_at: [earlier?.looked_at ?? '', looked_at ?? ''].sort().at(-1),
    updated_at: now,
  })
  return APPLIED
}

/** Merges the updates without creating a `Y.Doc`, which would take five times as long. */
function mergedLook(...states: [earlier: string, latest: string]): string {
  try {
    const merged = Y.mergeUpdates(states.map((state) => Buffer.from(state, 'base64')))
    return Buffer.from(merged).toString('base64')
  } catch {
    throw new Refusal(NOTE_LOOK_REFUSED_CODE, 'The server could not read this change.')
  }
}
