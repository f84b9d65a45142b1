import { timeBound } from '@fendles/core/dates/rowTime'
import { makeRead, type Read } from './makeRead'
import { countableNote } from './noteConditions'

// Each of these walks all the trees it counts in one statement. A tree leaves out what is below
// a deleted fendle, and a note on several fendles of one tree counts once. CROSS JOIN fixes the
// order in which SQLite goes through the tables: it has no idea how large they are.

export type ChildFendleCount = {
  id: string
  name: string
  color: string | null
  icon: string | null
  noteCount: number
}

/** The fendles below a parent, or those at the top, with the notes on them and further down. */
export function childFendleCountsRead(parentId: string | null): Read<ChildFendleCount> {
  const isChild = parentId === null ? 'root.parent_id IS NULL' : 'root.parent_id = ?'
  const filings = parentId === null ? ALL_FILINGS : FILINGS_OF_TREE
  return makeRead(
    `WITH RECURSIVE ${treesBelow(`SELECT root.id, root.id FROM categories root
      WHERE ${isChild} AND root.deleted_at IS NULL`)}, ${noteCounts(filings)}
    SELECT root.id, root.name, root.color, root.icon, coalesce(counts.notes, 0) AS noteCount
    FROM categories root LEFT JOIN counts ON counts.rootId = root.id
    WHERE ${isChild} AND root.deleted_at IS NULL
    ORDER BY root.sort_order, root.id`,
    parentId === null ? [] : [parentId, parentId],
  )
}

export type HomeFendleStats = {
  id: string
  name: string
  noteCount: number
  /** When one of its notes last changed. */
  lastActivityAt: string | null
  sortOrder: number
}

export function homeFendleStatsRead(): Read<HomeFendleStats> {
  return makeRead(
    `WITH RECURSIVE ${treesBelow(`SELECT root.id, root.id FROM categories root
      WHERE root.parent_id IS NULL AND root.deleted_at IS NULL`)}, ${noteCounts(ALL_FILINGS)}
    SELECT root.id, root.name, coalesce(counts.notes, 0) AS noteCount,
      counts.lastActivityAt, root.sort_order AS sortOrder
    FROM categories root LEFT JOIN counts ON counts.rootId = root.id
    WHERE root.parent_id IS NULL AND root.deleted_at IS NULL
    ORDER BY root.sort_order, root.id`,
  )
}

export type WatchedFendle = { fendleId: string; seenAt: string }

/** How many notes each fendle has got, itself or further down, since it was last seen. */
export function fendleDeltasRead(
  watched: readonly WatchedFendle[],
): Read<{ id: string; delta: number }> {
  if (watched.length === 0) return makeRead('SELECT NULL AS id, 0 AS delta WHERE 0')
  return makeRead(
    `WITH RECURSIVE watched(rootId, seenAt) AS (VALUES ${watched.map(() => '(?, ?)').join(', ')}),
      ${treesBelow('SELECT rootId, rootId FROM watched')},
      counts(rootId, notes) AS (SELECT tree.rootId, COUNT(DISTINCT i.id)
        FROM items i CROSS JOIN item_categories ic ON ic.item_id = i.id AND ic.deleted_at IS NULL
        CROSS JOIN tree ON tree.id = ic.category_id
        CROSS JOIN watched ON watched.rootId = tree.rootId AND i.created_at > watched.seenAt
        WHERE i.created_at > (SELECT MIN(seenAt) FROM watched) AND ${countableNote('i')}
        GROUP BY tree.rootId)
    SELECT watched.rootId AS id, coalesce(counts.notes, 0) AS delta
    FROM watched LEFT JOIN counts ON counts.rootId = watched.rootId`,
    watched.flatMap(({ fendleId, seenAt }) => [fendleId, timeBound(seenAt)]),
  )
}

/** `roots` gives each root twice. UNION, not UNION ALL, ends the walk where parents form a loop. */
function treesBelow(roots: string): string {
  return `tree(rootId, id) AS (${roots}
    UNION SELECT tree.rootId, child.id FROM categories child JOIN tree ON child.parent_id = tree.id
    WHERE child.deleted_at IS NULL)`
}

const FILINGS_OF_TREE = 'tree CROSS JOIN item_categories ic ON ic.category_id = tree.id'

/** For trees that hold most of the library: notes are quicker to read in the order of their filing. */
const ALL_FILINGS = 'item_categories ic CROSS JOIN tree ON tree.id = ic.category_id'

function noteCounts(filings: string): string {
  return `counts(rootId, notes, lastActivityAt) AS (
    SELECT tree.rootId, COUNT(DISTINCT i.id), MAX(i.updated_at)
    FROM ${filings} CROSS JOIN items i ON i.id = ic.item_id
    WHERE ic.deleted_at IS NULL AND ${countableNote('i')} GROUP BY tree.rootId)`
}
