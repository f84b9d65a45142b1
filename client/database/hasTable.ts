import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from './port'

/** In whichever of the files that SQLite has open together. */
export async function hasTable(db: LibraryReader, table: string): Promise<boolean> {
  return (await db.get(Sql`SELECT 1 FROM pragma_table_info(?)`, [table])) !== null
}
