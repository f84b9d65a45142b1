import { Sql } from '@fendles/core/schema/sql'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import type { SettleStep } from '../settleStep'

/** Once the first operation of a deletion has been sent, only the server can restore the fendle. */
export const settleFendleDelete: SettleStep = {
  async beforeSend(tx, ops) {
    await tx.execute(
      Sql`UPDATE fendle_delete_receipts SET is_sent = 1
      WHERE first_op_id IN ${JSON_LIST_SQL}`,
      [JSON.stringify(ops.map(({ opId }) => opId))],
    )
  },
}
