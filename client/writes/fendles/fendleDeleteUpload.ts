import type { SettleStep } from '../../upload/settleStep'

/** From its first operation on, only the server can put a deleted fendle back. */
export const settleFendleDelete: SettleStep = {
  async leaving(tx, ops) {
    await tx.execute(
      `UPDATE fendle_delete_receipts SET is_sent = 1
      WHERE first_op_id IN (SELECT value FROM json_each(?))`,
      [JSON.stringify(ops.map(({ opId }) => opId))],
    )
  },
}
