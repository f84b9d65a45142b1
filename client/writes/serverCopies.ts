import { Sql } from '@fendles/core/schema/sql'
import type { LibraryTransaction } from '../database/port'
import { tableByName } from '../schema/tables'
import type { RowReference } from './rowsTouchedByOp'

/**
 * Makes the sync engine overwrite these rows with the server's copies. The engine does so once a
 * row's changes have left the upload queue. So this function adds a change for each row to the
 * queue, and removes it again immediately.
 */
export async function markRowsForServerCopy(
  tx: LibraryTransaction,
  rows: RowReference[],
): Promise<void> {
  const newest = await tx.get<{ entry: number | null }>(Sql`SELECT max(id) AS entry FROM ps_crud`)
  const marks = rows.map(({ table, id }) => ({
    id,
    type: tableByName(table)?.sync?.serverTable ?? table,
  }))
  await tx.execute(
    Sql`INSERT INTO powersync_crud (op, id, type, data)
    SELECT 'PATCH', value ->> 'id', value ->> 'type', '{}' FROM json_each(?)`,
    [JSON.stringify(marks)],
  )
  await tx.execute(Sql`DELETE FROM ps_crud WHERE id > ?`, [newest?.entry ?? 0])
}
