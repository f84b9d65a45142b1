import { Sql } from '@fendles/core/schema/sql'

/**
 * The stored colour of the top-level fendle above a fendle, which the whole tree shares. `fendle`
 * is the outer query's alias for `categories`. UNION instead of UNION ALL stops the recursion if
 * the parents form a loop.
 */
export function treeColourSql(fendle: Sql): Sql {
  return Sql`(WITH RECURSIVE above(parentId, color) AS (
    SELECT ${fendle}.parent_id, ${fendle}.color
    UNION SELECT c.parent_id, c.color FROM above
      JOIN categories c ON c.id = above.parentId AND c.deleted_at IS NULL)
  SELECT color FROM above WHERE NOT EXISTS (
    SELECT 1 FROM categories p WHERE p.id = above.parentId AND p.deleted_at IS NULL))`
}

/**
 * Like `treeColourSql`, but for a fendle that someone else shares: the colour of the top-level
 * fendle of the share. A fendle that is shared both by itself and with its parent takes the
 * parent's colour.
 */
export function sharedTreeColourSql(fendleId: Sql): Sql {
  return Sql`(SELECT top.color FROM shared_fendle_copies f
    JOIN shared_fendle_copies top ON top.share_id = f.share_id AND top.parent_id IS NULL
    WHERE f.fendle_id = ${fendleId} ORDER BY f.parent_id IS NULL, top.color IS NULL LIMIT 1)`
}
