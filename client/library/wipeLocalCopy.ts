import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { writeLibraryFact } from '../database/libraryFactTable'
import type { LibraryDatabase, LibraryTransaction } from '../database/port'
import { dropSearchIndex } from '../database/searchIndex'
import { BULK_WRITE_FLAG } from '../schema/statements'
import { localTableList } from '../schema/tables'
import { MAIN_QUEUE } from '../schema/uploadQueue'
import { findUnsentWork, type UnsentApproval, type UnsentWork } from './unsentWork'

/**
 * Empties a library file, which then belongs to no account. Returns null on success. If it contains unsent work
 * that nobody has agreed to lose, returns that work and leaves the file unchanged. Disconnects the sync engine
 * in both cases.
 */
export async function wipeLocalCopy(
  db: LibraryDatabase,
  approval?: UnsentApproval,
): Promise<UnsentWork | null> {
  await db.powersync.disconnect()
  const unsentWork = await db.writeTransaction(async (tx) => {
    const left = await findUnsentWork(tx, approval)
    if (left === null) await empty(tx)
    return left
  })
  if (unsentWork !== null) return unsentWork
  for (const [name] of db.typingBackup.entries()) db.typingBackup.delete(name)
  // Also resets the download progress that the engine keeps in memory.
  await db.powersync.disconnectAndClear()
  return null
}

async function empty(tx: LibraryTransaction): Promise<void> {
  await dropSearchIndex(tx)
  // Prevents triggers from marking every deleted row for upload.
  await writeLibraryFact(tx, BULK_WRITE_FLAG, '1')
  await tx.execute(Sql`SELECT powersync_clear(1)`)
  for (const { name } of localTableList) {
    const isDeleted = DELETED_ROWS_SQL[name] ?? Sql`true`
    await tx.execute(Sql`DELETE FROM ${quoteIdent(name)} WHERE ${isDeleted}`)
  }
  for (const table of [MAIN_QUEUE, 'ps_updated_rows'])
    await tx.execute(Sql`DELETE FROM ${quoteIdent(table)}`)
}

/**
 * The rows to delete, for tables that aren't emptied completely. The schema version stays, and so does the record of
 * what was migrated from older files. Without that record, the same changes would be migrated again.
 */
const DELETED_ROWS_SQL: Record<string, Sql> = {
  client_state: Sql`name != 'schema' AND name NOT GLOB 'carried-from:*'`,
  carried_changes: Sql`false`,
}
