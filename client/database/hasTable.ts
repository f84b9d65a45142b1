import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from './port'

/** Also finds tables in attached databases. */
export async function hasTable(db: LibraryReader, table: string): Promise<boolean> {
  return (await db.get(Sql`SELECT 1 FROM pragma_table_info(?)`, [table])) !== null
}
