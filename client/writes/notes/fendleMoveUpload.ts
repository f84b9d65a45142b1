import { isFendleAddRefusal } from '@fendles/core/fendles/fendleAddRefusal'
import { idFrom } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { OTHERS_WOULD_SEE_CODE } from '@fendles/core/wire/othersWouldSee'
import { type FilingOperation, isFiling, isMove } from '@fendles/core/wire/putsNoteOnFendles'
import { FENDLE_NOT_FOUND_CODE, FENDLES_CHANGED_CODE } from '@fendles/core/wire/refusals'
import type { LibraryTransaction } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import type { SettleStep } from '../settleStep'
import { rememberCanonicalFendle } from './canonicalFendles'

/**
 * Records whether a note's move to other fendles was sent, accepted or refused. A move that was undone in the meantime
 * stays "undone" whatever the server answers, because the reverse move follows.
 */
export const settleFendleMove: SettleStep = {
  async beforeSend(tx, ops) {
    const moves = ops.filter(isMove).map(({ opId }) => opId)
    if (moves.length === 0) return
    await tx.execute(
      Sql`UPDATE note_fendle_moves SET state = 'sent'
      WHERE state = 'pending' AND op_id IN ${JSON_LIST_SQL}`,
      [JSON.stringify(moves)],
    )
  },

  async sent(tx, op, { membershipRevision = null, canonicalId }) {
    if (op.entity === 'category' && canonicalId) {
      await rememberCanonicalFendle(tx, op.entityId, idFrom(canonicalId))
    }
    if (!isMove(op)) return
    await tx.execute(
      Sql`UPDATE note_fendle_moves SET state = iif(state = 'undone', state, 'acknowledged'),
        acknowledged_revision = ? WHERE op_id = ?`,
      [membershipRevision, op.opId],
    )
  },

  async refused(tx, op, { code, message, result }) {
    // Also records that a new note couldn't be added to its fendle, so that its page can say why.
    if (isFiling(op) && isFilingRefusal(code)) await addMoveOfNewNote(tx, op)
    else if (!isMove(op)) return
    const { currentCategoryIds, membershipRevision = null } = result ?? {}
    await tx.execute(
      Sql`UPDATE note_fendle_moves SET state = iif(state = 'undone', state, 'failed'), acknowledged_revision = ?,
        fendles_changed_to = ?, refused_code = ?, last_error = ? WHERE op_id = ?`,
      [
        membershipRevision,
        currentCategoryIds ? JSON.stringify(currentCategoryIds) : null,
        isFilingRefusal(code) ? code : null,
        message ?? null,
        op.opId,
      ],
    )
  },

  async postponed(tx, op) {
    if (!isMove(op)) return
    const sql = Sql`UPDATE note_fendle_moves SET state = 'pending' WHERE op_id = ? AND state = 'sent'`
    await tx.execute(sql, [op.opId])
  },
}

/** Skips other people's notes, whose moves aren't recorded. */
async function addMoveOfNewNote(
  tx: LibraryTransaction,
  { opId, entityId, payload, clientUpdatedAt }: FilingOperation,
): Promise<void> {
  await tx.execute(
    Sql`INSERT INTO note_fendle_moves (op_id, item_id, before_category_ids, after_category_ids,
      status_before, was_guess, created_at)
    SELECT ?, id, '[]', json_array(?), classification_status, classification_is_guess, ?
    FROM items WHERE id = ?`,
    [opId, payload.categoryId, clientUpdatedAt, entityId],
  )
}

const MOVE_REFUSAL_CODES = [FENDLES_CHANGED_CODE, FENDLE_NOT_FOUND_CODE, OTHERS_WOULD_SEE_CODE]

function isFilingRefusal(code: string | undefined): code is string {
  return code !== undefined && (MOVE_REFUSAL_CODES.includes(code) || isFendleAddRefusal(code))
}
