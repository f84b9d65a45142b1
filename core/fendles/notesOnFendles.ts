import { Sql } from '../schema/sql'

// SQL conditions on notes, for devices and the server. They take the query's alias for `items`, and the id of a fendle as
// their parameter.

/**
 * Selects a fendle and all fendles nested in it as `inside (id)`, both own and shared ones.
 * Belongs after `WITH RECURSIVE`. The parameter is the fendle's id. UNION instead of UNION ALL stops the recursion if
 * the parents form a loop.
 */
export const FENDLES_INSIDE_SQL = Sql`inside (id) AS (SELECT ?
  UNION SELECT own.id FROM inside CROSS JOIN categories own
    ON own.parent_id = inside.id AND own.deleted_at IS NULL
  UNION SELECT theirs.fendle_id FROM inside CROSS JOIN shared_fendle_copies theirs
    ON theirs.parent_id = inside.id)`

export function isOnFendleItselfSql(note: Sql): Sql {
  return Sql`${note}.id IN (SELECT item_id FROM item_categories
    WHERE category_id = ? AND deleted_at IS NULL)`
}

/** True for notes in a fendle or its nested fendles. */
export function isUnderFendleSql(note: Sql): Sql {
  return Sql`${note}.id IN (WITH RECURSIVE ${FENDLES_INSIDE_SQL} SELECT ic.item_id
    FROM inside CROSS JOIN item_categories ic
      ON ic.category_id = inside.id AND ic.deleted_at IS NULL)`
}
