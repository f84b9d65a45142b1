import { Sql } from '@fendles/core/schema/sql'
import type { FendleScope } from '../fendles/fendlePage'
import { makeRead, type Read } from '../makeRead'
import { FENDLES_INSIDE_SQL, SHARED_NOTES_SQL } from './sharedCopies'

type NotesOnFendle = {
  own: number
  /** Notes added by other people. */
  added: number
}

/**
 * Counts the notes that members can see in one of the person's fendles, including archived notes. With `onlyHere`,
 * notes on a nested fendle don't count, even if they are also on this one.
 */
export function notesOnFendleRead({ fendleId, onlyHere }: FendleScope): Read<NotesOnFendle> {
  return makeRead(
    Sql`WITH RECURSIVE ${FENDLES_INSIDE_SQL},
      placed (id, isTheirs, fendleId) AS (
        SELECT i.id, 0, ic.category_id FROM inside
          CROSS JOIN item_categories ic ON ic.category_id = inside.id AND ic.deleted_at IS NULL
          JOIN items i ON i.id = ic.item_id AND i.deleted_at IS NULL
        UNION ALL SELECT n.id, 1, l.fendle_id FROM ${SHARED_NOTES_SQL}
          JOIN shared_fendle_links l ON l.item_id = n.id AND l.fendle_id IN inside)
    SELECT count(*) FILTER (WHERE NOT isTheirs) AS own, count(*) FILTER (WHERE isTheirs) AS added
    FROM (SELECT isTheirs, max(fendleId <> ?) AS isBelow FROM placed GROUP BY id)
    WHERE NOT (isBelow AND ?)`,
    [fendleId, fendleId, onlyHere ? 1 : 0],
  )
}
