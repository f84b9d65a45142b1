import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import {
  RECENTLY_DELETED_DAYS,
  RECENTLY_DELETED_EXCERPT_DEFAULT,
  RECENTLY_DELETED_PAGE,
  type RecentlyDeletedFendle,
  type RecentlyDeletedNote,
  type RecentlyDeletedResponse,
  type recentlyDeletedQuerySchema,
} from '@fendles/core/wire/recentlyDeleted'
import type { z } from 'zod'
import type { Database } from '../../storage/database'

/** Notes and files that were deleted before this time are deleted permanently. */
export const recentlyDeletedSince = (asOf = Date.now()) => daysBefore(asOf, RECENTLY_DELETED_DAYS)

export const daysBefore = (time: number, days: number) => isoNow(new Date(time - days * DAY_MS))

export function createRecentlyDeleted(db: Database) {
  for (const table of [Sql`items`, Sql`categories`]) {
    db.exec(Sql`CREATE INDEX IF NOT EXISTS ${table}_deleted ON ${table} (account, deleted_at, id)
      WHERE deleted_at IS NOT NULL`)
  }
  const isOnPage = (row: Sql) => Sql`${row}.account = ?1 AND ${row}.deleted_at >= ?2
    AND (${row}.deleted_at, ${row}.id) < (?3, ?4)`
  const order = Sql`ORDER BY deleted_at DESC, id DESC LIMIT ${RECENTLY_DELETED_PAGE + 1}`
  // Leaves out sub-notes that were deleted with their note, because restoring the note restores them too.
  // With "+", SQLite finds sub-notes by their parent. Thousands of notes deleted together have the same `deleted_at`.
  const notes = db.prepare(Sql`SELECT id, title, deleted_at AS deletedAt,
      substr(content, 1, ?5) AS excerpt, length(content) > ?5 AS excerptCut,
      source_url AS sourceUrl, enrichment,
      iif(trim(content) = '', (SELECT sum(duration_ms) FROM recordings AS recording
        WHERE recording.account = ?1 AND recording.item_id = note.id
          AND recording.deleted_at IS NULL), NULL) AS recordedMs,
      (SELECT json_group_array(fendle.name) FROM item_categories AS filing
        JOIN categories AS fendle ON fendle.account = ?1 AND fendle.id = filing.category_id
        WHERE filing.account = ?1 AND filing.item_id = note.id
          AND filing.deleted_at IS NULL AND fendle.deleted_at IS NULL) AS fendleNames,
      (WITH RECURSIVE part(id) AS (
        SELECT id FROM items WHERE account = ?1 AND parent_item_id = note.id AND +deleted_at = note.deleted_at
        UNION SELECT items.id FROM part JOIN items
          ON items.account = ?1 AND items.parent_item_id = part.id AND +items.deleted_at = note.deleted_at)
        SELECT count(*) FROM part) AS subNotes
    FROM items AS note WHERE ${isOnPage(Sql`note`)}
      AND NOT EXISTS (SELECT 1 FROM items AS parent WHERE parent.account = ?1
        AND parent.id = note.parent_item_id AND parent.deleted_at = note.deleted_at)
    ${order}`)
  const fendles = db.prepare(Sql`SELECT id, name, deleted_at AS deletedAt,
      (SELECT parent.name FROM categories AS parent
        WHERE parent.account = ?1 AND parent.id = fendle.parent_id) AS parentName
    FROM categories AS fendle WHERE ${isOnPage(Sql`fendle`)} ${order}`)

  return (
    account: AccountId,
    query: z.infer<typeof recentlyDeletedQuerySchema>,
  ): RecentlyDeletedResponse => {
    const { excerptChars = RECENTLY_DELETED_EXCERPT_DEFAULT, notesBefore, fendlesBefore } = query
    const since = recentlyDeletedSince()
    const foundNotes = notes.all(account, since, ...cursorParts(notesBefore), excerptChars)
    const notePage = pageOf(
      (foundNotes as NoteRow[]).map((row) => ({
        ...row,
        excerptCut: row.excerptCut === 1,
        fendleNames: JSON.parse(row.fendleNames),
      })),
    )
    const foundFendles = fendles.all(account, since, ...cursorParts(fendlesBefore))
    const fendlePage = pageOf(foundFendles as RecentlyDeletedFendle[])
    return {
      notes: notePage.rows,
      moreNotes: notePage.hasMore,
      notesCursor: notePage.cursor,
      fendles: fendlePage.rows,
      moreFendles: fendlePage.hasMore,
      fendlesCursor: fendlePage.cursor,
      since,
    }
  }
}

type NoteRow = Omit<RecentlyDeletedNote, 'excerptCut' | 'fendleNames'> & {
  excerptCut: number
  fendleNames: string
}

/** Without a cursor, returns a time later than all others, for the first page. */
function cursorParts(cursor: string | undefined): [string, string] {
  const [deletedAt = '', id = ''] = cursor?.split('_') ?? ['9']
  return [deletedAt, id]
}

/** The query reads one row more than a page has, which shows whether there are more. */
function pageOf<Row extends { id: string; deletedAt: string }>(found: Row[]) {
  const rows = found.slice(0, RECENTLY_DELETED_PAGE)
  const last = rows.at(-1)
  const hasMore = found.length > rows.length
  return { rows, hasMore, cursor: hasMore && last ? `${last.deletedAt}_${last.id}` : null }
}
