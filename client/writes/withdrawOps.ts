import { quoteText, Sql } from '@fendles/core/schema/sql'
import type { LibraryTransaction } from '../database/port'
import { JSON_LIST_SQL } from '../reads/makeRead'
import { OP_ENTRY_TYPE } from '../schema/syncStatements'

/**
 * Removes unsent operations from the queues, as if they had never been added. Pass many at once, because each
 * call searches the whole queue.
 */
export async function withdrawOps(tx: LibraryTransaction, opIds: readonly string[]): Promise<void> {
  if (opIds.length === 0) return
  const ids = JSON.stringify(opIds)
  await tx.execute(Sql`DELETE FROM bulk_ops WHERE op_id IN ${JSON_LIST_SQL}`, [ids])
  await tx.execute(Sql`DELETE FROM upload_attempts WHERE op_id IN ${JSON_LIST_SQL}`, [ids])
  const isOp = Sql`json_extract(data, '$.type') = ${quoteText(OP_ENTRY_TYPE)}`
  const entries = await tx.getAll<{ id: number; tx_id: number }>(
    Sql`SELECT id, tx_id FROM ps_crud WHERE ${isOp} AND json_extract(data, '$.id') IN ${JSON_LIST_SQL}`,
    [ids],
  )
  if (entries.length === 0) return
  await tx.execute(Sql`DELETE FROM ps_crud WHERE id IN ${JSON_LIST_SQL}`, [
    JSON.stringify(entries.map(({ id }) => id)),
  ])
  // The queue also has an entry for each row that a write changed. Remove these entries once none
  // of the write's operations are left.
  await tx.execute(
    Sql`DELETE FROM ps_crud WHERE tx_id IN ${JSON_LIST_SQL}
      AND tx_id NOT IN (SELECT tx_id FROM ps_crud WHERE ${isOp} AND tx_id IS NOT NULL)`,
    [JSON.stringify([...new Set(entries.map(({ tx_id }) => tx_id))])],
  )
}
