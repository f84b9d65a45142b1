import { Sql } from '@fendles/core/schema/sql'
import { giveWay } from '../jobs/giveWay'
import type { AccountRows } from '../storage/accountRows'
import { prepared } from '../storage/prepared'
import { import_batches } from '../storage/serverTables'

/** Notes may be as long as books, and everybody waits while they are deleted. */
const AT_ONCE = 20

/** Takes away notes that came in and are wanted no more. */
export async function removeBatch(rows: AccountRows, id: string): Promise<void> {
  const { db, account } = rows
  rows.remove(import_batches, id)
  const some = Sql`SELECT id FROM import_notes WHERE account = ?1 AND batch_id = ?2`
  const sql = Sql`DELETE FROM import_notes WHERE account = ?1 AND id IN (${some} LIMIT ${AT_ONCE})`
  while (prepared(db, sql).run(account, id).changes > 0) await giveWay()
}
