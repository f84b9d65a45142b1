import { withoutTrailing } from '@fendles/core/ids/withoutTrailing'
import { addressKey, parseWebAddress } from '@fendles/core/links/webAddress'
import type { LibraryReader } from '../database/port'

export type SavedNote = { id: string; content: string; sourceUrl: string }

/** The note that was saved from this address, however either of them is written. */
export async function findSavedNoteForLink(
  db: LibraryReader,
  address: string,
): Promise<SavedNote | null> {
  const key = addressKey(address)
  const path = key === null ? '' : pathOf(address)
  // The path is the same in most ways of writing an address; a bare host would match too much.
  const isCandidate = path.length > 1 ? "source_url LIKE ? ESCAPE '\\'" : 'source_url = ?'
  const notes = await db.getAll<SavedNote>(
    `SELECT id, content, source_url AS sourceUrl FROM items
    WHERE deleted_at IS NULL AND source_url IS NOT NULL AND ${isCandidate}`,
    [path.length > 1 ? `%${path.replace(/[\\%_]/g, '\\$&')}%` : address],
  )
  return (
    notes.find(({ sourceUrl }) => sourceUrl === address) ??
    notes.find(({ sourceUrl }) => key !== null && addressKey(sourceUrl) === key) ??
    null
  )
}

function pathOf(address: string): string {
  return withoutTrailing(parseWebAddress(address.trim())?.pathname ?? '', '/')
}
