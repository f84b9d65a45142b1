import { quoteIdent } from '@fendles/core/schema/quoteIdent'
import { UNFINISHED_WORK_SQL } from '../schema/unfinishedWork'
import type { LibraryDatabase, LibraryTransaction } from './port'
import { createTables } from './prepareDatabase'

// Until the first release, tables change without a new SCHEMA_VERSION, and a file with yesterday's
// tables starts over. From the release on such a file is a person's library: then this module goes.

/** What the server can't give back: in each table the rows for which this holds. */
const UNSENT = {
  ps_crud: 'true',
  bulk_ops: 'true',
  note_text_updates: 'true',
  files_to_send: 'true',
  refused_writes: 'true',
  client_state: `${UNFINISHED_WORK_SQL} OR name GLOB 'note-text-recovery:*'`,
}

/**
 * Gives the file this build's tables, empty; the rows download again. False for a file that holds
 * unsent work: it stays as it is.
 */
export async function remakeDevelopmentFile(db: LibraryDatabase): Promise<boolean> {
  const isRemade = await db.writeTransaction(async (tx) => {
    const tables = await tablesIn(tx)
    for (const [table, isUnsent] of Object.entries(UNSENT)) {
      if (!tables.includes(table)) continue
      if (await tx.get(`SELECT 1 FROM ${table} WHERE ${isUnsent} LIMIT 1`)) return false
    }
    for (const table of tables.filter((name) => !name.startsWith('ps_'))) {
      await tx.execute(`DROP TABLE IF EXISTS ${quoteIdent(table)}`)
    }
    await createTables(tx)
    await tx.execute('SELECT powersync_clear(1)')
    return true
  })
  // The engine read at its start how far it had downloaded. This makes it look again.
  if (isRemade) await db.powersync.disconnectAndClear()
  return isRemade
}

/** Full-text tables first, because they take along the tables that hold their index. */
async function tablesIn(tx: LibraryTransaction): Promise<string[]> {
  const rows = await tx.getAll<{ name: string }>(
    `SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT LIKE 'sqlite%'
    ORDER BY sql LIKE 'CREATE VIRTUAL TABLE%' DESC`,
  )
  return rows.map(({ name }) => name)
}
