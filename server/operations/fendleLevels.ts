import { fendleLevelsSql } from '@fendles/core/fendles/fendleLevels'
import type { FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { AccountRows } from '../storage/accountRows'
import { prepared } from '../storage/prepared'

const LEVELS_SQL = fendleLevelsSql(Sql`c.account = ?3`)

/**
 * Returns the deepest level that `ids`, with the fendles inside them, would reach if they were moved into `parentId`.
 * If `parentId` is null, they would move to the top level.
 */
export function levelsWith(
  { db, account }: AccountRows,
  parentId: FendleId | null,
  ids: readonly FendleId[],
): number {
  return Number(prepared(db, LEVELS_SQL).get(parentId, JSON.stringify(ids), account)?.levels)
}
