import { addressKey } from '@fendles/core/links/webAddress'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../../database/port'

type NoteWithLink = { id: string; content: string; sourceUrl: string }

/** IS NOT NULL makes SQLite use the index of saved addresses. */
const SELECT_SAVED_NOTES_SQL = Sql`SELECT id, content, source_url AS sourceUrl FROM items
  WHERE deleted_at IS NULL AND source_url IS NOT NULL`

/** True if the host is followed by nothing but a query or fragment. */
const IS_HOME_PAGE_SQL = Sql`substr(source_url, 1,
    min(instr(source_url || '?', '?'), instr(source_url || '#', '#')) - 1)
  NOT GLOB '*://*/?*'`

/** Also matches other spellings of the address. */
export async function findSavedNoteForLink(
  db: LibraryReader,
  address: string,
): Promise<NoteWithLink | null> {
  const exact = await db.get<NoteWithLink>(
    Sql`${SELECT_SAVED_NOTES_SQL} AND source_url = ? LIMIT 1`,
    [address],
  )
  const key = addressKey(address)
  if (exact || key === null) return exact

  const [, host = '', page = ''] = /^https:\/\/([^/?#]*)(.*)/.exec(key) ?? []
  const notes = await db.getAll<NoteWithLink>(
    Sql`${SELECT_SAVED_NOTES_SQL} AND source_url LIKE ? AND source_url LIKE ?
      AND (? OR ${IS_HOME_PAGE_SQL})`,
    [`%${longestWord(host)}%`, `%${longestWord(page)}%`, page === '' ? 0 : 1],
  )
  return notes.find(({ sourceUrl }) => addressKey(sourceUrl) === key) ?? null
}

/** Ignores parts that can be written in several ways, such as "%C3%A9". */
function longestWord(text: string): string {
  const words = text.split(/%[\dA-F]{2}|xn--[a-z\d-]+|[^a-z\d-]/i)
  const longest = words.reduce((best, word) => (word.length > best.length ? word : best), '')
  // SQLite refuses very long patterns, and 100 characters are enough to tell most pages apart.
  return longest.slice(0, 100)
}
