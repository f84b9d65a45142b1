import { Sql } from '@fendles/core/schema/sql'
import type { LibraryTransaction } from '../database/port'
import { JSON_LIST_SQL } from '../reads/makeRead'
import {
  MAIN_OPS_SQL,
  REMOVE_ENTRIES_SQL,
  REMOVE_MARKS_WITHOUT_OPS_SQL,
} from '../schema/uploadQueue'

/**
 * Removes unsent operations from the queues, as if they had never been added. Pass many at once, because each
 * call searches the whole queue.
 */
export async function withdrawOps(tx: LibraryTransaction, opIds: readonly string[]): Promise<void> {
  if (opIds.length === 0) return
  const ids = JSON.stringify(opIds)
  await tx.execute(Sql`DELETE FROM bulk_ops WHERE op_id IN ${JSON_LIST_SQL}`, [ids])
  await tx.execute(Sql`DELETE FROM upload_attempts WHERE op_id IN ${JSON_LIST_SQL}`, [ids])
  const entries = await tx.getAll<{ entry: number; tx_id: number }>(
    Sql`SELECT entry, tx_id FROM ${MAIN_OPS_SQL} WHERE op_id IN ${JSON_LIST_SQL}`,
    [ids],
  )
  if (entries.length === 0) return
  await tx.execute(REMOVE_ENTRIES_SQL, [JSON.stringify(entries.map(({ entry }) => entry))])
  await tx.execute(REMOVE_MARKS_WITHOUT_OPS_SQL, [
    JSON.stringify([...new Set(entries.map(({ tx_id }) => tx_id))]),
  ])
}
