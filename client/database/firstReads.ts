import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from './port'

/**
 * Resolves once the screens that open just now have their rows. What they don't need waits for it,
 * because the file answers one question after the other.
 */
export async function firstReads(library: { readonly db: LibraryReader }): Promise<void> {
  await new Promise((drawn) => setTimeout(drawn))
  try {
    await library.db.get(Sql`SELECT 1`)
  } catch {
    // Whoever needs the file reports that it can't be read, or is closed again.
  }
}
