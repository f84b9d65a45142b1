import { Sql } from '@fendles/core/schema/sql'
import { yieldToRequests } from '../jobs/yieldToRequests'
import type { AccountRows } from '../storage/accountRows'
import { prepared } from '../storage/prepared'
import { import_batches } from '../storage/serverTables'

/** How many notes are deleted before other requests run. Notes can be as long as books. */
const MAX_NOTES_AT_ONCE = 20

export async function removeBatch(rows: AccountRows, id: string): Promise<void> {
  const { db, account } = rows
  rows.remove(import_batches, id)
  const notesOfBatch = Sql`SELECT id FROM import_notes WHERE account = ?1 AND batch_id = ?2`
  const sql = Sql`DELETE FROM import_notes WHERE account = ?1 AND id IN (${notesOfBatch} LIMIT ${MAX_NOTES_AT_ONCE})`
  while (prepared(db, sql).run(account, id).changes > 0) await yieldToRequests()
}
