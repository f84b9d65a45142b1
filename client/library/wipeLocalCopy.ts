import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { writeClientState } from '../database/clientState'
import type { LibraryDatabase, LibraryTransaction } from '../database/port'
import { dropSearchIndex } from '../database/searchIndex'
import { BULK_WRITE_FLAG } from '../schema/statements'
import { localTableList } from '../schema/tables'
import { findUnsentWork, type UnsentApproval, type UnsentWork } from './unsentWork'

/**
 * Empties a library file, which then belongs to nobody. Gives null; or what nobody agreed to lose,
 * and then the file has all that it had. Either way the sync engine is disconnected.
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
  // The engine read at its start how far it had downloaded. This makes it look again.
  if (unsentWork === null) await db.powersync.disconnectAndClear()
  return unsentWork
}

async function empty(tx: LibraryTransaction): Promise<void> {
  await dropSearchIndex(tx)
  // Without it each row that goes would leave a mark.
  await writeClientState(tx, BULK_WRITE_FLAG, '1')
  await tx.execute(Sql`SELECT powersync_clear(1)`)
  for (const { name } of localTableList) {
    const goes = GOES[name] ?? Sql`true`
    await tx.execute(Sql`DELETE FROM ${quoteIdent(name)} WHERE ${goes}`)
  }
  for (const queue of [Sql`ps_crud`, Sql`ps_updated_rows`])
    await tx.execute(Sql`DELETE FROM ${queue}`)
}

/** What stays is the file's shape, and what came from older files: it must not come again. */
const GOES: Record<string, Sql> = {
  client_state: Sql`name != 'schema' AND name NOT GLOB 'carried-from:*'`,
  carried_changes: Sql`false`,
}
