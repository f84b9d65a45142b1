import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from './port'

/**
 * Resolves once the screens being opened have read their data. Background work waits for this, so
 * that it doesn't delay their queries.
 */
export async function afterFirstReads(library: { readonly db: LibraryReader }): Promise<void> {
  await new Promise((drawn) => setTimeout(drawn))
  try {
    // In browsers, queries run in order, so this one ends after those of the screens. On phones, screens read their
    // first rows synchronously.
    await library.db.get(Sql`SELECT 1`)
  } catch {
    // If the database can't be read, the screens report that.
  }
}
