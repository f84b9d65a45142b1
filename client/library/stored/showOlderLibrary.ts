import { isSynced, type Table } from '@fendles/core/schema/defineTable'
import { Sql } from '@fendles/core/schema/sql'
import { syncedTableList } from '@fendles/core/schema/syncedTables'
import type { LibraryDatabase } from '../../database/port'
import { runWrite, type WriteContext } from '../../writes/runWrite'
import { insertOlderRows, showOlderRows } from './olderRows'
import type { StoredLibrary } from './storedLibrary'
import { deviceTablesThatAre } from './tableMigration'

/**
 * Copies the whole library from an older file, and shows it until the server's rows arrive. So people have their notes
 * right after an update, even without a network.
 */
export async function showOlderLibrary(db: LibraryDatabase, older: StoredLibrary): Promise<void> {
  for (const table of [...syncedTableList, ...deviceTablesThatAre('shown')]) {
    // One transaction for each table. A single one would make the write-ahead log as large as the whole library.
    await runWrite(db, copyTable, [older, table])
  }
  // Only a complete copy may count as downloaded.
  const isWhole = syncedTableList.every(({ name }) => !older.damagedTables.has(name))
  if (isWhole) await copySyncState(db, older)
}

/**
 * Marks as downloaded what the older file had downloaded. Otherwise, lists and search would wait
 * for the server.
 */
async function copySyncState(db: LibraryDatabase, older: StoredLibrary): Promise<void> {
  const states = await older.getAll(Sql`SELECT priority, last_synced_at FROM ps_sync_state`)
  for (const { priority = null, last_synced_at = null } of states) {
    const sql = Sql`INSERT OR IGNORE INTO ps_sync_state (priority, last_synced_at) VALUES (?, ?)`
    await db.execute(sql, [priority, last_synced_at])
  }
}

function copyTable(ctx: WriteContext, older: StoredLibrary, table: Table): Promise<void> {
  const insertRows = isSynced(table) ? showOlderRows : insertOlderRows
  // As a bulk write, so that these rows aren't uploaded.
  return ctx.bulk(() => older.forEachPart(table.name, (rows) => insertRows(ctx.tx, table, rows)))
}
