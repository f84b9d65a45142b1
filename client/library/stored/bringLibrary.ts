import { isSynced, type Table } from '@fendles/core/schema/defineTable'
import { Sql } from '@fendles/core/schema/sql'
import { syncedTableList } from '@fendles/core/schema/syncedTables'
import type { LibraryDatabase } from '../../database/port'
import { runWrite, type WriteContext } from '../../writes/runWrite'
import { deviceTablesThatAre } from './fates'
import { insertOlderRows, showOlderRows } from './olderRows'
import type { StoredLibrary } from './storedLibrary'

/**
 * Shows the older file's whole library until the server's own rows arrive, which also take away what
 * is gone there. So the person has all their notes right after an update, also without a network.
 */
export async function bringLibrary(db: LibraryDatabase, older: StoredLibrary): Promise<void> {
  for (const table of [...syncedTableList, ...deviceTablesThatAre('shown')]) {
    // One by one, so that the disk never has to hold the new rows twice at once.
    await runWrite(db, bringTable, [older, table])
  }
  // With gaps it is no whole library, and must not pass for one.
  const isWhole = syncedTableList.every(({ name }) => !older.damagedTables.has(name))
  if (isWhole) await bringSyncState(db, older)
}

/** Lists and the search wait for the first download. It needn't be this file's. */
async function bringSyncState(db: LibraryDatabase, older: StoredLibrary): Promise<void> {
  const states = await older.getAll(Sql`SELECT priority, last_synced_at FROM ps_sync_state`)
  for (const { priority = null, last_synced_at = null } of states) {
    const sql = Sql`INSERT OR IGNORE INTO ps_sync_state (priority, last_synced_at) VALUES (?, ?)`
    await db.execute(sql, [priority, last_synced_at])
  }
}

function bringTable(ctx: WriteContext, older: StoredLibrary, table: Table): Promise<void> {
  // In bulk, because the server has nothing to hear of it.
  const bring = isSynced(table) ? showOlderRows : insertOlderRows
  return ctx.bulk(() => older.forEachPart(table.name, (rows) => bring(ctx.tx, table, rows)))
}
