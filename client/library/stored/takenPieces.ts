import { isoNow } from '@fendles/core/dates/rowTime'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryTransaction } from '../../database/port'

/**
 * Remembers what came over from a file. The app may end before that file is gone, and what
 * the person has dealt with since mustn't come again. Nor may anything be lost that another window,
 * with an earlier version of the app, still wrote into the file.
 */
export async function readTakenPieces(tx: LibraryTransaction, fileName: string) {
  const sql = Sql`SELECT op_id AS piece FROM carried_changes WHERE source_file = ?`
  const rows = await tx.getAll<{ piece: string }>(sql, [fileName])
  const taken = new Set(rows.map(({ piece }) => piece))
  const fresh: string[] = []

  return {
    /** Gives those that have yet to come, and counts them as taken. */
    take<Piece>(kind: string, pieces: readonly Piece[], keyOf: (piece: Piece) => string): Piece[] {
      return pieces.filter((piece) => {
        const name = `${fileName} ${kind} ${keyOf(piece)}`
        if (taken.has(name)) return false
        taken.add(name) // A damaged file may have a row twice.
        fresh.push(name)
        return true
      })
    },

    /** Belongs at the end of the transaction in which the rows came. */
    async save(): Promise<void> {
      await tx.execute(
        Sql`INSERT INTO carried_changes (op_id, source_file, carried_at)
        SELECT value, ?, ? FROM json_each(?)`,
        [fileName, isoNow(), JSON.stringify(fresh)],
      )
    },
  }
}

/** Once the file is gone. */
export async function forgetTakenPieces(db: LibraryTransaction, fileName: string): Promise<void> {
  await db.execute(Sql`DELETE FROM carried_changes WHERE source_file = ?`, [fileName])
}
