import { Sql } from '@fendles/core/schema/sql'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import type { SettleStep } from '../settleStep'

/** From its first operation on, only the server can put a deleted fendle back. */
export const settleFendleDelete: SettleStep = {
  async leaving(tx, ops) {
    await tx.execute(
      Sql`UPDATE fendle_delete_receipts SET is_sent = 1
      WHERE first_op_id IN ${JSON_LIST_SQL}`,
      [JSON.stringify(ops.map(({ opId }) => opId))],
    )
  },
}
