import { timeBound } from '@fendles/core/dates/rowTime'
import type { SmartFendleFilters } from '@fendles/core/fendles/smartFendle'
import type { smart_fendles } from '@fendles/core/schema/fendleTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { JSON_LIST_SQL, makeRead, type Read } from './makeRead'
import {
  carriesTaskSql,
  holdsTextSql,
  isLiveNoteSql,
  isTopLevelSql,
  isUnderFendleSql,
} from './noteConditions'

export function smartFendlesRead(): Read<StoredRow<typeof smart_fendles>> {
  return makeRead('SELECT * FROM smart_fendles WHERE deleted_at IS NULL ORDER BY name, id')
}

/** What the notes have in common that a smart fendle finds. The notes are `i`. */
export function smartFendleSql(filters: SmartFendleFilters): {
  sql: string
  params: string[]
} {
  const conditions = [isLiveNoteSql('i'), isTopLevelSql('i')]
  const params: string[] = []
  function narrow(condition: string, ...values: string[]): void {
    conditions.push(condition)
    params.push(...values)
  }

  const { text, fendleIds, thingKinds, hasOpenTask, savedAfter, savedBefore } = filters
  if (text !== undefined) {
    const holds = holdsTextSql('i', text)
    narrow(holds.sql, ...holds.params)
  }
  if (fendleIds)
    narrow(`(${fendleIds.map(() => isUnderFendleSql('i')).join(' OR ')})`, ...fendleIds)
  if (thingKinds) narrow(HOLDS_THING_OF_KIND_SQL, JSON.stringify(thingKinds))
  if (hasOpenTask) narrow(carriesTaskSql('i'))
  if (savedAfter !== undefined) narrow('i.created_at >= ?', timeBound(savedAfter))
  if (savedBefore !== undefined) narrow('i.created_at < ?', timeBound(savedBefore))

  return { sql: conditions.join(' AND '), params }
}

/** A condition on a note `i`. Takes the kinds. */
export const HOLDS_THING_OF_KIND_SQL = `EXISTS (SELECT 1 FROM item_entities ie
  JOIN entities e ON e.id = ie.entity_id AND e.deleted_at IS NULL
  WHERE ie.item_id = i.id AND ie.deleted_at IS NULL AND +e.kind IN ${JSON_LIST_SQL})`
