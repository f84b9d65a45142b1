import { isFendleAddRefusal } from '@fendles/core/fendles/fendleAddRefusal'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { FENDLE_NOT_FOUND_CODE, FENDLES_CHANGED_CODE } from '@fendles/core/wire/refusals'
import type { LibraryTransaction } from '../../database/port'
import { readStamp } from '../../library/accountStamp'
import { readFendleMove } from '../../reads/fendleMoves'
import type { SettleStep } from '../../upload/settleStep'
import { runWriteIn } from '../runWrite'
import { undoFendleMove } from './undoFendleMove'

/** Keeps the record of each move in step with its operation, and undoes it if that was asked for. */
export const settleFendleMove: SettleStep = {
  async leaving(tx, ops) {
    const moves = ops.filter(isFendleMove).map(({ opId }) => opId)
    if (moves.length === 0) return
    await tx.execute(
      `UPDATE note_fendle_moves SET state = 'sent'
      WHERE state = 'pending' AND op_id IN (SELECT value FROM json_each(?))`,
      [JSON.stringify(moves)],
    )
  },

  async sent(tx, op, { membershipRevision = null, canonicalId }) {
    if (op.entity === 'category' && canonicalId) await replaceFendle(tx, op.entityId, canonicalId)
    if (!isFendleMove(op)) return
    await tx.execute(
      `UPDATE note_fendle_moves SET state = 'acknowledged', acknowledged_revision = ?
      WHERE op_id = ?`,
      [membershipRevision, op.opId],
    )
    const move = await readFendleMove(tx, op.opId)
    if (!move?.undoWanted) return
    const userId = (await readStamp(tx))?.userId
    await runWriteIn(tx, undoFendleMove, [op.opId], { userId })
  },

  async refused(tx, op, { code, message, result }) {
    if (!isFendleMove(op)) return
    const { currentCategoryIds, membershipRevision = null } = result ?? {}
    await tx.execute(
      `UPDATE note_fendle_moves SET state = 'failed', acknowledged_revision = ?,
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
    if (!isFendleMove(op)) return
    const sql = "UPDATE note_fendle_moves SET state = 'pending' WHERE op_id = ?"
    await tx.execute(sql, [op.opId])
  },
}

function isFendleMove(op: OutboxOp): boolean {
  return op.entity === 'correction' && op.payload.field === 'categories'
}

function isFilingRefusal(code: string | undefined): code is string {
  return code === FENDLES_CHANGED_CODE || code === FENDLE_NOT_FOUND_CODE || isFendleAddRefusal(code)
}

/** Another device had made the same fendle, and the server kept that one: moves go by it now. */
async function replaceFendle(tx: LibraryTransaction, fendleId: string, keptId: string) {
  await tx.execute(
    `UPDATE note_fendle_moves SET before_category_ids = replace(before_category_ids, ?1, ?2),
      after_category_ids = replace(after_category_ids, ?1, ?2)`,
    [fendleId, keptId],
  )
}
