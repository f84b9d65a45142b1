import { Sql } from '@fendles/core/schema/sql'
import type { LibraryTransaction } from '../database/port'
import { treesBelowSql } from '../reads/fendles/fendleCounts'
import { isCountableNoteSql } from '../reads/notes/noteConditions'

/**
 * Updates the note counts of fendles for rows that changed since the last call, or for all rows the first time.
 * Triggers collect the ids of changed notes and fendles in `uncounted_rows`.
 * CROSS JOIN makes SQLite read the tables in the order written, because SQLite can't estimate their sizes.
 */
export async function countNotesOnFendles(tx: LibraryTransaction): Promise<void> {
  if (!(await tx.get(Sql`SELECT 1 FROM fendle_counts LIMIT 1`))) {
    await tx.execute(Sql`DELETE FROM counted_notes`)
    await tx.execute(Sql`INSERT INTO uncounted_rows (id)
      SELECT id FROM items UNION SELECT id FROM categories WHERE true ON CONFLICT DO NOTHING`)
  }
  const countable = Sql`SELECT i.id AS note_id, ic.category_id AS fendle_id
    FROM uncounted_rows u CROSS JOIN items i ON i.id = u.id AND ${isCountableNoteSql(Sql`i`)}
    CROSS JOIN item_categories ic ON ic.item_id = i.id AND ic.deleted_at IS NULL`
  const counted = Sql`SELECT n.note_id, n.fendle_id
    FROM uncounted_rows u CROSS JOIN counted_notes n ON n.note_id = u.id`
  // If only one of the two queries finds a note on a fendle, the note was added to that fendle or removed from it. The
  // counts of parent fendles change too.
  await tx.execute(
    Sql`INSERT INTO uncounted_rows (id)
    WITH RECURSIVE above(id) AS (
      SELECT fendle_id FROM (${countable} UNION ALL ${counted})
        GROUP BY note_id, fendle_id HAVING count(*) = 1
      UNION SELECT c.id FROM uncounted_rows u CROSS JOIN categories c ON c.id = u.id
      UNION SELECT c.parent_id FROM above CROSS JOIN categories c ON c.id = above.id
        WHERE c.parent_id IS NOT NULL)
    SELECT id FROM above WHERE true ON CONFLICT DO NOTHING`,
  )
  await tx.execute(Sql`DELETE FROM counted_notes WHERE note_id IN (SELECT id FROM uncounted_rows)`)
  await tx.execute(Sql`INSERT INTO counted_notes (note_id, fendle_id) ${countable}`)

  await tx.execute(
    Sql`INSERT INTO fendle_counts (fendle_id, notes)
    WITH RECURSIVE ${treesBelowSql(Sql`SELECT c.id, c.id FROM uncounted_rows u
      CROSS JOIN categories c ON c.id = u.id AND c.deleted_at IS NULL`)}
    SELECT tree.rootId, count(DISTINCT n.note_id)
    FROM tree LEFT JOIN counted_notes n ON n.fendle_id = tree.id WHERE true GROUP BY tree.rootId
    ON CONFLICT DO UPDATE SET notes = excluded.notes`,
  )
  await tx.execute(Sql`DELETE FROM fendle_counts WHERE fendle_id IN (
    SELECT c.id FROM uncounted_rows u CROSS JOIN categories c ON c.id = u.id
    WHERE c.deleted_at IS NOT NULL)`)
  await tx.execute(
    Sql`WITH RECURSIVE active(id, at) AS (
      SELECT n.fendle_id, max(i.updated_at) FROM uncounted_rows u
        CROSS JOIN items i ON i.id = u.id CROSS JOIN counted_notes n ON n.note_id = i.id
        GROUP BY n.fendle_id
      UNION SELECT c.parent_id, active.at FROM active CROSS JOIN categories c ON c.id = active.id
        WHERE c.parent_id IS NOT NULL)
    UPDATE fendle_counts SET last_activity_at = max(ifnull(last_activity_at, ''), newest.at)
    FROM (SELECT id, max(at) AS at FROM active GROUP BY id) newest
    WHERE newest.id = fendle_counts.fendle_id`,
  )
  await tx.execute(Sql`DELETE FROM uncounted_rows`)
}
