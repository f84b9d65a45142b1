import { isoNow } from '@fendles/core/dates/rowTime'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryTransaction } from '../../database/port'

/**
 * Remembers which pieces of an older library file, such as rows, have been migrated. If the app is
 * killed before it removes the file, the next start only migrates pieces that were added since, for
 * example by an older app version in another window.
 */
export async function readMigratedPieces(tx: LibraryTransaction, fileName: string) {
  const sql = Sql`SELECT op_id AS piece FROM carried_changes WHERE source_file = ?`
  const rows = await tx.getAll<{ piece: string }>(sql, [fileName])
  const taken = new Set(rows.map(({ piece }) => piece))
  const newlyTaken: string[] = []

  return {
    /** Returns the pieces that haven't been migrated yet, and marks them as migrated. */
    take<Piece>(kind: string, pieces: readonly Piece[], keyOf: (piece: Piece) => string): Piece[] {
      return pieces.filter((piece) => {
        const name = `${fileName} ${kind} ${keyOf(piece)}`
        if (taken.has(name)) return false
        taken.add(name) // A damaged file may contain a row twice.
        newlyTaken.push(name)
        return true
      })
    },

    /** Call this at the end of the transaction that inserted the rows. */
    async save(): Promise<void> {
      await tx.execute(
        Sql`INSERT INTO carried_changes (op_id, source_file, carried_at)
        SELECT value, ?, ? FROM json_each(?)`,
        [fileName, isoNow(), JSON.stringify(newlyTaken)],
      )
    },
  }
}

/** Call this once the file has been removed. */
export async function forgetMigratedPieces(
  db: LibraryTransaction,
  fileName: string,
): Promise<void> {
  await db.execute(Sql`DELETE FROM carried_changes WHERE source_file = ?`, [fileName])
}
