import type { AccountId, FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { MemberRole } from '@fendles/core/wire/sharing'
import type { FendleTreeRow } from '../fendles/fendleTree'
import { makeRead, type Read } from '../makeRead'
import {
  fendlesAboveSql,
  personNameSql,
  SHARED_FENDLES_SQL,
  SHARED_NOTES_SQL,
} from './sharedCopies'

type SharedFendleRow = Omit<FendleTreeRow, 'pinnedAt'> & {
  shareId: string
  ownerId: AccountId
  ownerName: string | null
  role: MemberRole
  /** The number of notes in the whole share, not only on this fendle. */
  expected: number
  /** How many of these notes have been downloaded. */
  arrived: number
  isArriving: number
}

export type SharedFendle = Omit<SharedFendleRow, 'expected' | 'arrived' | 'isArriving'> & {
  progress: ArrivalProgress
}

type ArrivalProgress = { kind: 'ready' } | { kind: 'arriving'; arrived: number; expected: number }

/** A fendle can appear several times, once for each share. */
export function sharedFendlesRead(): Read<SharedFendleRow> {
  return makeRead(
    Sql`WITH granted (share_id, expected, arrived) AS MATERIALIZED (
      SELECT share.value, count(*), count(n.id) FROM shared_note_access a, json_each(a.grant_ids) share
        LEFT JOIN shared_note_copies n ON n.id = a.id AND n.access_revision <= a.access_revision
      GROUP BY share.value)
    SELECT f.fendle_id AS id, f.share_id AS shareId, f.owner_id AS ownerId,
      f.parent_id AS parentId, f.name, f.description, f.color, f.icon, f.sort_order AS sortOrder,
      ${personNameSql(Sql`f.owner_id`)} AS ownerName, a.role,
      max(ifnull(g.expected, 0), iif(f.notes_arriving, ifnull(f.notes_expected, 0), 0)) AS expected,
      ifnull(g.arrived, 0) AS arrived, ifnull(f.notes_arriving, 0) AS isArriving
    FROM ${SHARED_FENDLES_SQL} LEFT JOIN granted g ON g.share_id = f.share_id
    ORDER BY f.parent_id IS NOT NULL, f.sort_order, f.name, f.share_id`,
  )
}

/**
 * Lists each fendle once. One that is shared both directly and through its parent is listed under the parent.
 * `isSettled`: the library's first download is complete.
 */
export function sharedFendlesOf(
  rows: readonly SharedFendleRow[],
  { isSettled }: { isSettled: boolean },
): SharedFendle[] {
  const withSharedParent = new Set(
    rows.flatMap(({ id, parentId }) => (parentId === null ? [] : id)),
  )
  const listedIds = new Set<FendleId>()
  return rows.flatMap(({ expected, arrived, isArriving, ...fendle }) => {
    const isUnderParent = fendle.parentId === null && withSharedParent.has(fendle.id)
    if (isUnderParent || listedIds.has(fendle.id)) return []
    listedIds.add(fendle.id)
    const isReady = isSettled && !isArriving && arrived >= expected
    const progress: ArrivalProgress = isReady
      ? { kind: 'ready' }
      : { kind: 'arriving', arrived: Math.min(arrived, expected), expected }
    return { ...fendle, progress }
  })
}

/** Includes notes on nested fendles and the person's own notes. */
export function sharedFendleCountsRead(): Read<{ fendleId: FendleId; notes: number }> {
  return makeRead(
    Sql`WITH RECURSIVE inside (root, id) AS (
      SELECT fendle_id, fendle_id FROM shared_fendle_copies
      UNION SELECT inside.root, f.fendle_id FROM inside
        JOIN shared_fendle_copies f ON f.parent_id = inside.id)
    SELECT inside.root AS fendleId, count(DISTINCT l.item_id) AS notes
    FROM inside LEFT JOIN shared_fendle_links l ON l.fendle_id = inside.id GROUP BY inside.root`,
  )
}

/** Counts notes on nested fendles too. */
export function othersNotesOnOwnFendlesRead(): Read<{ fendleId: FendleId; notes: number }> {
  return makeRead(
    Sql`WITH RECURSIVE ${fendlesAboveSql(Sql`SELECT fendle_id AS id FROM shared_fendle_links`)}
    SELECT own.id AS fendleId, count(DISTINCT n.id) AS notes FROM ${SHARED_NOTES_SQL}
      JOIN shared_fendle_links l ON l.item_id = n.id
      JOIN above ON above.fendle = l.fendle_id
      JOIN categories own ON own.id = above.id AND own.deleted_at IS NULL
    GROUP BY own.id`,
  )
}

/** The shared fendles that contain this one and give access to it. */
export function sharedAboveRead(fendleId: FendleId): Read<{ name: string | null }> {
  return makeRead(
    Sql`SELECT DISTINCT top.name FROM ${SHARED_FENDLES_SQL}
      JOIN shared_fendle_copies top ON top.share_id = f.share_id AND top.parent_id IS NULL
    WHERE f.fendle_id = ? AND f.parent_id IS NOT NULL ORDER BY top.name`,
    [fendleId],
  )
}

/** Leaves out notes on nested fendles that are also shared with the person directly. */
export function ownNotesOnSharedFendleRead(fendleId: FendleId): Read<{ count: number }> {
  return makeRead(
    Sql`WITH RECURSIVE inside (id) AS (SELECT ?1 UNION SELECT f.fendle_id FROM inside
      JOIN shared_fendle_copies f ON f.parent_id = inside.id
      WHERE NOT EXISTS (SELECT 1 FROM shared_fendle_copies other WHERE other.fendle_id = f.fendle_id
        AND other.share_id NOT IN (SELECT share_id FROM shared_fendle_copies WHERE fendle_id = ?1)))
    SELECT count(DISTINCT i.id) AS count FROM inside
      JOIN item_categories ic ON ic.category_id = inside.id AND ic.deleted_at IS NULL
      JOIN items i ON i.id = ic.item_id AND i.deleted_at IS NULL`,
    [fendleId],
  )
}
