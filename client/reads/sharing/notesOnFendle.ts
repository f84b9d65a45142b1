import { FENDLES_INSIDE_SQL } from '@fendles/core/fendles/notesOnFendles'
import type { AccountId, FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { FendleScope } from '../fendles/fendlePage'
import { makeRead, type Read } from '../makeRead'
import { SHARED_NOTES_SQL } from './sharedCopies'

/**
 * People may lose a fendle but keep some of the fendles nested in it, because these are shared with them too. Selects
 * them as `kept (fendle, person)`. Belongs after `FENDLES_INSIDE_SQL`.
 */
const KEPT_FENDLES_SQL = Sql`kept (fendle, person) AS (
  SELECT p.fendle_id, p.user_id FROM inside
    JOIN share_people p ON p.fendle_id = inside.id AND inside.id <> ?1
  UNION SELECT below.id, kept.person FROM kept
    JOIN categories below ON below.parent_id = kept.fendle AND below.deleted_at IS NULL)`

/**
 * How many notes each member has put on one of the person's fendles. Leaves out those on nested fendles that the member
 * sees anyway.
 */
export function notesByMemberRead(fendleId: FendleId): Read<{ userId: AccountId; notes: number }> {
  return makeRead(
    Sql`WITH RECURSIVE ${FENDLES_INSIDE_SQL}, ${KEPT_FENDLES_SQL}
    SELECT n.owner_id AS userId, count(DISTINCT n.id) AS notes FROM ${SHARED_NOTES_SQL}
      JOIN shared_fendle_links l ON l.item_id = n.id AND l.fendle_id IN inside
    WHERE (l.fendle_id, n.owner_id) NOT IN kept GROUP BY n.owner_id`,
    [fendleId],
  )
}

type LostNotes = {
  /** Includes archived notes. */
  notes: number
  /** Those that were written by one of these people. */
  added: number
}

/**
 * Counts the notes that at least one of `people` no longer sees if they lose one of the person's fendles. With
 * `onlyHere`, they keep all fendles nested in it.
 */
export function lostNotesRead(
  { fendleId, onlyHere }: FendleScope,
  people: readonly AccountId[],
): Read<LostNotes> {
  return makeRead(
    Sql`WITH RECURSIVE ${FENDLES_INSIDE_SQL}, ${KEPT_FENDLES_SQL},
      people (id) AS (SELECT value FROM json_each(?2)),
      lost (fendle, person) AS (SELECT inside.id, people.id FROM inside, people
        WHERE inside.id = ?1 OR NOT (?3 OR (inside.id, people.id) IN kept)),
      placed (id, writer, fendle) AS (
        SELECT i.id, NULL, ic.category_id FROM inside
          CROSS JOIN item_categories ic ON ic.category_id = inside.id AND ic.deleted_at IS NULL
          JOIN items i ON i.id = ic.item_id AND i.deleted_at IS NULL
        UNION ALL SELECT n.id, n.owner_id, l.fendle_id FROM ${SHARED_NOTES_SQL}
          JOIN shared_fendle_links l ON l.item_id = n.id AND l.fendle_id IN inside)
    SELECT count(*) AS notes, count(*) FILTER (WHERE isAdded) AS added FROM (
      SELECT min((fendle, writer) IN lost) AS isAdded FROM placed
      GROUP BY id HAVING min(fendle IN (SELECT fendle FROM lost)))`,
    [fendleId, JSON.stringify(people), onlyHere ? 1 : 0],
  )
}
