import { timeBound } from '@fendles/core/dates/rowTime'
import type { FendleHoldings } from '@fendles/core/fendles/deleteFendleQuestion'
import type { FendleId } from '@fendles/core/ids/recordId'
import { joinSql, Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'
import {
  isCountableNoteSql,
  isLiveNoteSql,
  isNoTypedTaskSql,
  isTopLevelSql,
} from '../notes/noteConditions'
import { othersNotesOnOwnFendlesRead } from '../sharing/sharedFendles'
import { isInboxSql } from './isInboxSql'

// Counting notes on every read would be slow in a large library, so `library/noteCounter` stores the counts. It
// updates them with a short delay.

type ChildFendleCount = {
  id: string
  name: string
  color: string | null
  icon: string | null
  /** Null until the first count. */
  noteCount: number | null
}

/** Reads the top-level fendles if `parentId` is null. The counts include notes in nested fendles. */
export function childFendleCountsRead(parentId: string | null): Read<ChildFendleCount> {
  return makeRead(
    Sql`SELECT c.id, c.name, c.color, c.icon, counted.notes AS noteCount
    FROM categories c LEFT JOIN fendle_counts counted ON counted.fendle_id = c.id
    WHERE c.parent_id IS ? AND c.deleted_at IS NULL ORDER BY c.sort_order, c.id`,
    [parentId],
  )
}

export type FendleCount = { id: string; noteCount: number }

/** The counts include notes in nested fendles. */
export function fendleCountsRead(): Read<FendleCount> {
  return makeRead(Sql`SELECT fendle_id AS id, notes AS noteCount FROM fendle_counts`)
}

/**
 * How many notes and tasks are directly on a fendle, to show before the fendle is deleted. A note that consists only
 * of a task counts as a task.
 */
export function fendleHoldingsRead(fendleId: FendleId): Read<FendleHoldings> {
  return makeRead(
    Sql`SELECT COUNT(*) FILTER (WHERE ${isNoTypedTaskSql(Sql`i`)}) AS noteCount,
      COUNT(*) FILTER (WHERE NOT ${isNoTypedTaskSql(Sql`i`)}) AS taskCount
    FROM item_categories ic JOIN items i ON i.id = ic.item_id
    WHERE ic.category_id = ? AND ic.deleted_at IS NULL AND ${isLiveNoteSql(Sql`i`)} AND ${isTopLevelSql(Sql`i`)}`,
    [fendleId],
  )
}

export type HomeFendleStats = {
  id: string
  name: string
  /** Includes notes by other people. Null until the first count. */
  noteCount: number | null
  color: string | null
  icon: string | null
  /** When one of the person's own notes in this fendle last changed. */
  lastActivityAt: string | null
  /** 0 while the counts are outdated because fendles were added, moved or deleted. */
  areCounted: 0 | 1
}

export function homeFendleStatsRead(): Read<HomeFendleStats> {
  return makeRead(
    Sql`SELECT c.id, c.name, c.color, c.icon,
      counted.notes + ifnull(others.notes, 0) AS noteCount,
      counted.last_activity_at AS lastActivityAt,
      NOT EXISTS (SELECT 1 FROM categories any_fendle
        CROSS JOIN uncounted_rows u ON u.id = any_fendle.id) AS areCounted
    FROM categories c LEFT JOIN fendle_counts counted ON counted.fendle_id = c.id
      LEFT JOIN (${othersNotesOnOwnFendlesRead().sql}) others ON others.fendleId = c.id
    WHERE c.parent_id IS NULL AND c.deleted_at IS NULL ORDER BY c.sort_order, c.id`,
  )
}

export type ActiveFendle = { id: string; name: string; noteCount: number }

/**
 * The fendles whose notes changed most recently. Only includes innermost fendles, whose names are the most
 * specific, and leaves out names that several fendles share.
 */
export function mostActiveFendlesRead(limit: number): Read<ActiveFendle> {
  return makeRead(
    Sql`SELECT c.id, c.name, counted.notes AS noteCount
    FROM fendle_counts counted JOIN categories c ON c.id = counted.fendle_id
    WHERE counted.notes > 0 AND c.deleted_at IS NULL
      AND NOT ${isInboxSql(Sql`c`)}
      AND (c.parent_id IS NULL OR EXISTS (SELECT 1 FROM categories above
        WHERE above.id = c.parent_id AND above.deleted_at IS NULL))
      AND NOT EXISTS (SELECT 1 FROM categories below
        WHERE below.parent_id = c.id AND below.deleted_at IS NULL)
      AND NOT EXISTS (SELECT 1 FROM categories namesake WHERE namesake.id <> c.id
        AND namesake.deleted_at IS NULL AND lower(trim(namesake.name)) = lower(trim(c.name)))
    ORDER BY counted.last_activity_at DESC, c.id LIMIT ?`,
    [limit],
  )
}

/**
 * Fendles that are in use even if they contain no notes: those created after `since`, and those
 * with tasks or saved things, directly or in nested fendles.
 */
export function fendlesInUseRead(since: string): Read<{ id: string }> {
  return makeRead(
    Sql`WITH RECURSIVE ${treesBelowSql(Sql`SELECT fendle_id, fendle_id FROM fendle_counts WHERE notes = 0`)}
    SELECT id FROM categories WHERE created_at > ? AND deleted_at IS NULL
    UNION SELECT tree.rootId FROM tree WHERE EXISTS (SELECT 1 FROM item_categories ic
        JOIN items i ON i.id = ic.item_id AND ${isLiveNoteSql(Sql`i`)} AND ${isTopLevelSql(Sql`i`)}
        WHERE ic.category_id = tree.id AND ic.deleted_at IS NULL)
      OR EXISTS (SELECT 1 FROM entity_categories ec
        JOIN entities e ON e.id = ec.entity_id AND e.deleted_at IS NULL
        WHERE ec.category_id = tree.id AND ec.deleted_at IS NULL)`,
    [timeBound(since)],
  )
}

type WatchedFendle = { fendleId: FendleId; seenAt: string }

/** How many notes of each fendle were created since it was last opened, including those in nested fendles. */
export function fendleDeltasRead(
  watched: readonly WatchedFendle[],
): Read<{ id: string; delta: number }> {
  if (watched.length === 0) return makeRead(Sql`SELECT NULL AS id, 0 AS delta WHERE 0`)
  const rows = joinSql(watched.map(() => Sql`(?, ?)`))
  return makeRead(
    Sql`WITH RECURSIVE watched(rootId, seenAt) AS (VALUES ${rows}),
      ${treesBelowSql(Sql`SELECT rootId, rootId FROM watched`)},
      counts(rootId, notes) AS (SELECT tree.rootId, COUNT(DISTINCT i.id)
        FROM items i CROSS JOIN item_categories ic ON ic.item_id = i.id AND ic.deleted_at IS NULL
        CROSS JOIN tree ON tree.id = ic.category_id
        CROSS JOIN watched ON watched.rootId = tree.rootId AND i.created_at > watched.seenAt
        WHERE i.created_at > (SELECT MIN(seenAt) FROM watched) AND ${isCountableNoteSql(Sql`i`)}
        GROUP BY tree.rootId)
    SELECT watched.rootId AS id, coalesce(counts.notes, 0) AS delta
    FROM watched LEFT JOIN counts ON counts.rootId = watched.rootId`,
    watched.flatMap(({ fendleId, seenAt }) => [fendleId, timeBound(seenAt)]),
  )
}

/**
 * For each root, selects the root itself and all fendles nested in it. Skips deleted nested fendles and everything
 * below them. `roots` must select each root's id twice, for both columns. UNION instead of UNION ALL stops the
 * recursion if the parents form a loop.
 */
export function treesBelowSql(roots: Sql): Sql {
  return Sql`tree(rootId, id) AS (${roots}
    UNION SELECT tree.rootId, child.id FROM categories child JOIN tree ON child.parent_id = tree.id
    WHERE child.deleted_at IS NULL)`
}
