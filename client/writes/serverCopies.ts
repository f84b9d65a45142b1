import type { LibraryReader, LibraryTransaction } from '../database/port'
import { tableByName } from '../schema/tables'
import type { RowReference } from './rowsTouchedByOp'

/** Asks the sync engine to put the server's copy over these rows at its next download. */
export async function markRowsForServerCopy(
  tx: LibraryTransaction,
  rows: RowReference[],
): Promise<void> {
  for (const { table, id } of rows) {
    await tx.execute('INSERT OR IGNORE INTO ps_updated_rows (row_type, row_id) VALUES (?, ?)', [
      tableByName(table)?.sync?.serverTable ?? table,
      id,
    ])
  }
}

/** The operation came over from an older library file. */
export async function wasCarried(tx: LibraryReader, opId: string): Promise<boolean> {
  const sql = 'SELECT 1 AS present FROM carried_changes WHERE op_id = ?'
  return (await tx.get(sql, [opId])) !== null
}
