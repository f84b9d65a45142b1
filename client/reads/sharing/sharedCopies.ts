import { Sql } from '@fendles/core/schema/sql'

// Other people's notes and fendles are downloaded as copies, separately from the person's access to
// them. A copy is ignored if the access is missing or has a lower `access_revision`.

/** Other people's notes as `n`, with the person's access to each as `a`. */
export const SHARED_NOTES_SQL = Sql`shared_note_copies n
  JOIN shared_note_access a ON a.id = n.id AND a.access_revision >= n.access_revision`

/**
 * Other people's fendles as `f`, with the person's access to each as `a`. A fendle has a row for each share that
 * includes it.
 */
export const SHARED_FENDLES_SQL = Sql`shared_fendle_copies f
  JOIN shared_fendle_access a ON a.id = f.fendle_id AND a.access_revision >= f.access_revision`

/** Selects the ids of all fendles that a note is on. The parameter `?1` is the note's id. */
export const FENDLES_OF_NOTE_SQL = Sql`SELECT category_id AS id FROM item_categories
    WHERE item_id = ?1 AND deleted_at IS NULL
  UNION SELECT fendle_id FROM shared_fendle_links WHERE item_id = ?1`

/** A person's name, from any share that includes them. */
export function personNameSql(userId: Sql): Sql {
  return Sql`(SELECT person.name FROM share_people person
    WHERE person.user_id = ${userId} AND person.name IS NOT NULL LIMIT 1)`
}

/**
 * For each of the fendles in `fendleIds`, selects the fendle itself and all its parents as `above (fendle, id)`.
 * Includes other people's fendles. Belongs after `WITH RECURSIVE`.
 */
export function fendlesAboveSql(fendleIds: Sql): Sql {
  return Sql`above (fendle, id) AS (SELECT id, id FROM (${fendleIds})
    UNION SELECT above.fendle, own.parent_id FROM above JOIN categories own ON own.id = above.id
      WHERE own.parent_id IS NOT NULL
    UNION SELECT above.fendle, theirs.parent_id FROM above
      JOIN shared_fendle_copies theirs ON theirs.fendle_id = above.id
      WHERE theirs.parent_id IS NOT NULL)`
}
