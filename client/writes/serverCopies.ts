import type { LibraryTransaction } from '../database/port'
import { tableByName } from '../schema/tables'
import type { RowReference } from './rowsTouchedByOp'

/**
 * Asks the sync engine to put the server's copy over these rows. It does so for rows whose changes
 * have left its queue, so each gets a mark there that leaves at once.
 */
export async function markRowsForServerCopy(
  tx: LibraryTransaction,
  rows: RowReference[],
): Promise<void> {
  for (const { table, id } of rows) {
    const serverTable = tableByName(table)?.sync?.serverTable ?? table
    const mark = "INSERT INTO powersync_crud (op, id, type, data) VALUES ('PATCH', ?, ?, '{}')"
    await tx.execute(mark, [id, serverTable])
    await tx.execute('DELETE FROM ps_crud WHERE id = (SELECT max(id) FROM ps_crud)')
  }
}
