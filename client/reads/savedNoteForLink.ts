import { addressKey } from '@fendles/core/links/webAddress'
import type { LibraryReader } from '../database/port'

export type SavedNote = { id: string; content: string; sourceUrl: string }

/** IS NOT NULL leads SQLite to the index of saved addresses, past all other notes. */
const SELECT_SAVED_NOTES = `SELECT id, content, source_url AS sourceUrl FROM items
  WHERE deleted_at IS NULL AND source_url IS NOT NULL`

/** The note that was saved from this address, however either of them is written. */
export async function findSavedNoteForLink(
  db: LibraryReader,
  address: string,
): Promise<SavedNote | null> {
  const exact = await db.get<SavedNote>(`${SELECT_SAVED_NOTES} AND source_url = ? LIMIT 1`, [
    address,
  ])
  const key = addressKey(address)
  if (exact || key === null) return exact

  const beginning = sharedBeginning(key)
  // A bare host would have every page of the site compared.
  if (!beginning.includes('/')) return null
  const notes = await db.getAll<SavedNote>(`${SELECT_SAVED_NOTES} AND source_url LIKE ?`, [
    `%${beginning}%`,
  ])
  return notes.find(({ sourceUrl }) => addressKey(sourceUrl) === key) ?? null
}

/** Host and path up to where two ways of writing the same address may differ. */
function sharedBeginning(key: string): string {
  const [beginning = ''] = key.replace('https://', '').split(/[%?#]/, 1)
  // SQLite refuses very long patterns, and this much tells most pages apart.
  return beginning.slice(0, 200)
}
