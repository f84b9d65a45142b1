import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryDatabase, LibraryReader } from '../../database/port'
import type { carried_changes, client_state } from '../../schema/deviceTables'

/**
 * Copies the record of earlier migrations from an older library file, so that the same changes aren't migrated again.
 */
export async function copyMigrationRecord(
  db: LibraryDatabase,
  older: LibraryReader,
): Promise<void> {
  const changes = await older
    .getAll<StoredRow<typeof carried_changes>>(
      Sql`SELECT op_id, source_file, carried_at FROM carried_changes`,
    )
    .catch(() => []) // Early versions of the app didn't have this table.
  const facts = await older.getAll<StoredRow<typeof client_state>>(
    Sql`SELECT name, value FROM client_state WHERE name LIKE 'carried-from:%' OR name LIKE 'carry-report:%'`,
  )
  await db.writeTransaction(async (tx) => {
    for (const { op_id, source_file, carried_at } of changes) {
      await tx.execute(
        Sql`INSERT OR IGNORE INTO carried_changes (op_id, source_file, carried_at) VALUES (?, ?, ?)`,
        [op_id, source_file, carried_at],
      )
    }
    for (const { name, value } of facts) {
      await tx.execute(Sql`INSERT OR IGNORE INTO client_state (name, value) VALUES (?, ?)`, [
        name,
        value,
      ])
    }
  })
}
