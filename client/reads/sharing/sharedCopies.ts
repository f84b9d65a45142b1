import { quoteIdent, Sql } from '@fendles/core/schema/sql'

// The server's copies of what other people share. A copy counts only with an access that is as new:
// one of an earlier revision has ended. These parts of statements take no parameters.

/** Other people's notes, as `n`, with the account's access to each, as `a`. */
export const SHARED_NOTES_SQL = Sql`shared_note_copies n
  JOIN shared_note_access a ON a.id = n.id AND a.access_revision >= n.access_revision`

/** Other people's fendles, as `f`, with the account's access to each, as `a`. One may be there twice. */
export const SHARED_FENDLES_SQL = Sql`shared_fendle_copies f
  JOIN shared_fendle_access a ON a.id = f.fendle_id AND a.access_revision >= f.access_revision`

/** What is known of a person by any of the shares that one has with them. */
export function personCardSql(userId: Sql, column: 'name' | 'picture_url'): Sql {
  return Sql`(SELECT card.${quoteIdent(column)} FROM share_people card
    WHERE card.user_id = ${userId} AND card.${quoteIdent(column)} IS NOT NULL LIMIT 1)`
}

/**
 * Some fendles with all that each lies in, own ones and those that others share, as
 * `above (fendle, id)`. Goes after WITH RECURSIVE. `fendleIds` selects those to begin with.
 */
export function fendlesAboveSql(fendleIds: Sql): Sql {
  return Sql`above (fendle, id) AS (SELECT id, id FROM (${fendleIds})
    UNION SELECT above.fendle, own.parent_id FROM above JOIN categories own ON own.id = above.id
      WHERE own.parent_id IS NOT NULL
    UNION SELECT above.fendle, theirs.parent_id FROM above
      JOIN shared_fendle_copies theirs ON theirs.fendle_id = above.id
      WHERE theirs.parent_id IS NOT NULL)`
}

/**
 * A fendle and all that lies in it, own ones and those that others share, as `inside (id)`. Goes after
 * WITH RECURSIVE and takes the fendle's id.
 */
export const FENDLES_INSIDE_SQL = Sql`inside (id) AS (SELECT ?
  UNION SELECT own.id FROM inside JOIN categories own ON own.parent_id = inside.id
    WHERE own.deleted_at IS NULL
  UNION SELECT theirs.fendle_id FROM inside
    JOIN shared_fendle_copies theirs ON theirs.parent_id = inside.id)`
