import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from './port'

/**
 * Resolves once the screens that are opening now have their data. Work that they don't need waits for this,
 * because the database handles one query after the other.
 */
export async function firstReads(library: { readonly db: LibraryReader }): Promise<void> {
  await new Promise((drawn) => setTimeout(drawn))
  try {
    await library.db.get(Sql`SELECT 1`)
  } catch {
    // The screens report it themselves if the file can't be read.
  }
}
