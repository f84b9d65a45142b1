import type { LibraryTransaction } from '../database/port'
import { tableByName } from '../schema/tables'
import { ADD_MARKS_SQL, NEWEST_ENTRY_SQL, REMOVE_ENTRIES_AFTER_SQL } from '../schema/uploadQueue'
import type { RowReference } from './rowsTouchedByOp'

/**
 * The type of additional marks for filings and fendles whose change was refused. While such a mark exists, the row still
 * shows a note where the server didn't put it, because other people would see it there.
 */
export const REFUSED_PLACE = 'refused_place'

/**
 * Makes the sync engine overwrite these rows with the server's copies. The engine does so once a
 * row's changes have left the upload queue. So this function adds a change for each row to the
 * queue, and removes it again immediately.
 */
export async function markRowsForServerCopy(
  tx: LibraryTransaction,
  rows: RowReference[],
): Promise<void> {
  const newest = await tx.get<{ entry: number | null }>(NEWEST_ENTRY_SQL)
  const marks = rows.map(({ table, id }) => ({
    id,
    table: tableByName(table)?.sync?.serverTable ?? table,
  }))
  await tx.execute(ADD_MARKS_SQL, [JSON.stringify(marks)])
  await tx.execute(REMOVE_ENTRIES_AFTER_SQL, [newest?.entry ?? 0])
}
