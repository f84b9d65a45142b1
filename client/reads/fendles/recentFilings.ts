import { timeBound } from '@fendles/core/dates/rowTime'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'
import { type NamedNote, namingColumnsSql } from '../notes/noteColumns'
import { isLiveNoteSql, isTopLevelSql } from '../notes/noteConditions'
import { isInboxSql } from './isInboxSql'

export type RecentFiling = NamedNote & {
  noteId: NoteId
  fendleId: FendleId
  fendleName: string
  /** When the note was filed. If an undo restores the filing, it keeps its original time and doesn't look new. */
  filedAt: string
  madeAt: string
}

/**
 * The notes that were filed automatically after `filedAfter`, latest filing first, without those in the Inbox. Only
 * reads notes saved after `madeAfter`, so that the query stays fast in a large library.
 */
export function recentFilingsRead(since: {
  filedAfter: Date
  madeAfter: Date
}): Read<RecentFiling> {
  return makeRead(
    Sql`SELECT i.id AS noteId, ${namingColumnsSql(Sql`i`)},
      c.id AS fendleId, c.name AS fendleName, ic.created_at AS filedAt,
      i.created_at AS madeAt
    FROM items i CROSS JOIN item_categories ic ON ic.item_id = i.id AND ic.deleted_at IS NULL
      AND ic.assigned_by IS NOT 'user' AND ic.created_at > ?
    JOIN categories c ON c.id = ic.category_id AND c.deleted_at IS NULL AND NOT ${isInboxSql(Sql`c`)}
    WHERE i.created_at > ? AND ${isLiveNoteSql(Sql`i`)} AND ${isTopLevelSql(Sql`i`)}
    ORDER BY ic.created_at DESC, ic.id`,
    [timeBound(since.filedAfter), timeBound(since.madeAfter)],
  )
}
