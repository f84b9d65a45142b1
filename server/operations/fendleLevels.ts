import { fendleLevelsSql } from '@fendles/core/fendles/fendleLevels'
import type { FendleId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { AccountRows } from '../storage/accountRows'
import { prepared } from '../storage/prepared'

const LEVELS_SQL = fendleLevelsSql(Sql`c.account = ?3`)

/**
 * How many levels of fendles there would be if these were moved into that parent, or to the top level if it is null.
 */
export function levelsWith(
  { db, account }: AccountRows,
  parentId: FendleId | null,
  ids: readonly FendleId[],
): number {
  return Number(prepared(db, LEVELS_SQL).get(parentId, JSON.stringify(ids), account)?.levels)
}
