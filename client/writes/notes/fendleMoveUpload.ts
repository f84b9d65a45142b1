import { isFendleAddRefusal } from '@fendles/core/fendles/fendleAddRefusal'
import { idFrom } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { OTHERS_WOULD_SEE_CODE } from '@fendles/core/wire/othersWouldSee'
import { FENDLE_NOT_FOUND_CODE, FENDLES_CHANGED_CODE } from '@fendles/core/wire/refusals'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import type { SettleStep } from '../settleStep'
import { rememberCanonicalFendle } from './canonicalFendles'

/**
 * Records whether a note's move to other fendles was sent, accepted or refused. A move that was undone in the meantime
 * stays "undone" whatever the server answers, because the reverse move follows.
 */
export const settleFendleMove: SettleStep = {
  async beforeSend(tx, ops) {
    const moves = ops.filter(isNoteMove).map(({ opId }) => opId)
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
    if (!isNoteMove(op)) return
    await tx.execute(
      Sql`UPDATE note_fendle_moves SET state = iif(state = 'undone', state, 'acknowledged'),
        acknowledged_revision = ? WHERE op_id = ?`,
      [membershipRevision, op.opId],
    )
  },

  async refused(tx, op, { code, message, result }) {
    if (!isNoteMove(op)) return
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
    if (!isNoteMove(op)) return
    const sql = Sql`UPDATE note_fendle_moves SET state = 'pending' WHERE op_id = ? AND state = 'sent'`
    await tx.execute(sql, [op.opId])
  },
}

function isNoteMove(op: OutboxOp): boolean {
  return op.entity === 'correction' && op.payload.field === 'categories'
}

const MOVE_REFUSAL_CODES = [FENDLES_CHANGED_CODE, FENDLE_NOT_FOUND_CODE, OTHERS_WOULD_SEE_CODE]

function isFilingRefusal(code: string | undefined): code is string {
  return code !== undefined && (MOVE_REFUSAL_CODES.includes(code) || isFendleAddRefusal(code))
}
