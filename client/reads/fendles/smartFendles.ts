import { timeBound } from '@fendles/core/dates/rowTime'
import { isUnderFendleSql } from '@fendles/core/fendles/notesOnFendles'
import type { SmartFendleFilters } from '@fendles/core/fendles/smartFendle'
import type { smart_fendles } from '@fendles/core/schema/fendleTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { joinSql, Sql } from '@fendles/core/schema/sql'
import { HAS_THING_OF_KIND_SQL } from '@fendles/core/search/noteFilter'
import { hasOpenTaskSql } from '@fendles/core/tasks/taskConditions'
import { makeRead, type Read } from '../makeRead'
import { containsTextSql, isLiveNoteSql, isTopLevelSql } from '../notes/noteConditions'

export function smartFendlesRead(): Read<StoredRow<typeof smart_fendles>> {
  return makeRead(Sql`SELECT * FROM smart_fendles WHERE deleted_at IS NULL ORDER BY name, id`)
}

/** Returns no row if the smart fendle was deleted. */
export function smartFendleIdRead(id: string): Read<{ id: string }> {
  return makeRead(Sql`SELECT id FROM smart_fendles WHERE id = ? AND deleted_at IS NULL`, [id])
}

/** SQL conditions on notes with the alias `i`. */
export function smartFendleSql(filters: SmartFendleFilters): {
  sql: Sql
  params: string[]
} {
  const conditions = [isLiveNoteSql(Sql`i`), isTopLevelSql(Sql`i`)]
  const params: string[] = []
  function addCondition(condition: Sql, ...values: string[]): void {
    conditions.push(condition)
    params.push(...values)
  }

  const { text, fendleIds, thingKinds, hasOpenTask, savedAfter, savedBefore } = filters
  for (const word of text?.split(/\s+/) ?? []) {
    const holds = containsTextSql(Sql`i`, word)
    addCondition(holds.sql, ...holds.params)
  }
  if (fendleIds) {
    const areUnder = fendleIds.map(() => isUnderFendleSql(Sql`i`))
    addCondition(Sql`(${joinSql(areUnder, ' OR ')})`, ...fendleIds)
  }
  if (thingKinds) addCondition(HAS_THING_OF_KIND_SQL, JSON.stringify(thingKinds))
  if (hasOpenTask) addCondition(hasOpenTaskSql(Sql`i`))
  if (savedAfter !== undefined) addCondition(Sql`i.created_at >= ?`, timeBound(savedAfter))
  if (savedBefore !== undefined) addCondition(Sql`i.created_at < ?`, timeBound(savedBefore))

  return { sql: joinSql(conditions, ' AND '), params }
}
