import type { RuleFendle } from '@fendles/core/fendles/fendleRules'
import type { FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { AccountRows } from '../storage/accountRows'
import { prepared } from '../storage/prepared'

// Selects only the columns needed, which is several times as fast with thousands of fendles.
const LIVE_SQL = Sql`SELECT id, name, parent_id AS parentId FROM categories
  WHERE account = ? AND deleted_at IS NULL`
const LIVE_IN_SQL = Sql`${LIVE_SQL} AND parent_id IS ?`

export function liveFendles({ db, account }: AccountRows): RuleFendle[] {
  return prepared(db, LIVE_SQL).all(account) as RuleFendle[]
}

// A fendle shared both directly and through its parent has several copies. The one with a parent counts.
const VISIBLE_SQL = Sql`${LIVE_SQL} UNION ALL
  SELECT fendle_id, coalesce(name, ''), max(parent_id) FROM shared_fendle_copies
  WHERE account = ? GROUP BY fendle_id`

/** The account's own fendles and those that others share with it, which can contain its notes too. */
export function visibleFendles({ db, account }: AccountRows): RuleFendle[] {
  return prepared(db, VISIBLE_SQL).all(account, account) as RuleFendle[]
}

/** If `parentId` is null, returns the fendles at the top level. */
export function liveFendlesIn(
  { db, account }: AccountRows,
  parentId: FendleId | null,
): RuleFendle[] {
  return prepared(db, LIVE_IN_SQL).all(account, parentId) as RuleFendle[]
}

/** The `sort_order` of a new fendle, which comes last in its parent. */
export function lastPlaceIn({ db, account }: AccountRows, parentId: FendleId | null): number {
  const sql = Sql`SELECT coalesce(max(sort_order) + 1, 0) AS place FROM categories
    WHERE account = ? AND deleted_at IS NULL AND parent_id IS ?`
  return Number(prepared(db, sql).get(account, parentId)?.place)
}
