import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { removeBatch } from './removeBatch'

const LIFE_DAYS = 7

/** Nobody sends the rest of what was coming in when the server ended. */
export function endLostUploads(db: Database): void {
  db.exec(Sql`DELETE FROM import_batches WHERE status = 'parsing'`)
}

/** Takes away what nobody wanted in their library, and what uploads that broke off left. */
export async function purgeImports(db: Database, isStopped: () => boolean): Promise<void> {
  const now = Date.now()
  db.prepare(Sql`DELETE FROM pairing_codes WHERE expires_at < ?`).run(isoNow(new Date(now)))
  const since = isoNow(new Date(now - LIFE_DAYS * DAY_MS))
  const next = db.prepare(Sql`
    SELECT account, id FROM import_batches WHERE created_at < ? AND status <> 'committing'
    UNION SELECT account, batch_id FROM import_notes AS note WHERE NOT EXISTS
      (SELECT 1 FROM import_batches WHERE account = note.account AND id = note.batch_id) LIMIT 1`)
  while (!isStopped()) {
    // Looked for anew each time: while one goes, somebody may take the next into their library.
    const old = next.get(since) as { account: AccountId; id: string } | undefined
    if (!old) return
    await removeBatch(accountRows(db, old.account), old.id)
  }
}
