import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { removeBatch } from './removeBatch'

const MAX_BATCH_AGE_DAYS = 7

/** Deletes uploads that were interrupted when the server ended, because nobody continues them. */
export function endLostUploads(db: Database): void {
  db.exec(Sql`DELETE FROM import_batches WHERE status = 'parsing'`)
}

/** Deletes expired pairing codes, old batches that aren't being imported, and the remains of aborted uploads. */
export async function purgeImports(
  db: Database,
  asOf: number,
  isStopped: () => boolean,
): Promise<void> {
  db.prepare(Sql`DELETE FROM pairing_codes WHERE expires_at < ?`).run(isoNow(new Date(asOf)))
  const since = isoNow(new Date(asOf - MAX_BATCH_AGE_DAYS * DAY_MS))
  const next = db.prepare(Sql`
    SELECT account, id FROM import_batches WHERE created_at < ? AND status <> 'committing'
    UNION SELECT account, batch_id FROM import_notes AS note WHERE NOT EXISTS
      (SELECT 1 FROM import_batches WHERE account = note.account AND id = note.batch_id) LIMIT 1`)
  while (!isStopped()) {
    // Queried again each time, because the person may start importing the next batch while one is being deleted.
    const old = next.get(since) as { account: AccountId; id: string } | undefined
    if (!old) return
    await removeBatch(accountRows(db, old.account), old.id)
  }
}
