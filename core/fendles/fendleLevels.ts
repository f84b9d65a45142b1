import { FENDLE_MAX_LEVELS } from '../limits/limits'
import { Sql } from '../schema/sql'

export function fendleLevelsProblem(levels: number): string | null {
  return levels > FENDLE_MAX_LEVELS
    ? `Fendles can be nested up to ${FENDLE_MAX_LEVELS} levels deep.`
    : null
}

/**
 * Calculates how many levels deep the nesting would be if some fendles (`?2`, a JSON list of ids) moved into another
 * fendle (`?1`). `isOwn` is the condition that a row `c` belongs to the library.
 */
export const fendleLevelsSql = (isOwn: Sql) => Sql`WITH RECURSIVE
  above (id, parent) AS (
    SELECT c.id, c.parent_id FROM categories c WHERE c.id = ?1 AND ${isOwn}
    UNION SELECT c.id, c.parent_id FROM above CROSS JOIN categories c
      ON c.id = above.parent AND ${isOwn}),
  inside (id, level) AS (
    SELECT value, 1 FROM json_each(?2)
    UNION SELECT c.id, level + 1 FROM inside CROSS JOIN categories c
      ON c.parent_id = inside.id AND c.deleted_at IS NULL AND ${isOwn}
      WHERE level <= ${FENDLE_MAX_LEVELS})
  SELECT (SELECT count(*) FROM above) + (SELECT coalesce(max(level), 0) FROM inside) AS levels`
