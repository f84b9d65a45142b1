import { Sql } from '@fendles/core/schema/sql'
import type { SearchFilter } from '@fendles/core/search/searchQuestion'
import type { SearchTerms } from '@fendles/core/search/searchTerms'
import { SUBTREE_SQL } from '../reads/noteConditions'
import type { SqlPiece } from './noteSets'
import { saysTermsSql } from './saysTerms'

/** A condition on `entities`: the name says all the words. */
export function nameSaysSql(query: SearchTerms): SqlPiece {
  return saysTermsSql(query, { index: Sql`entities_fts`, table: Sql`entities`, column: Sql`name` })
}

/** A condition on `entities`: the thing lies on the fendle that the search is about. */
export function isThingInScopeSql({ fendleId, onlyHere }: SearchFilter): SqlPiece {
  if (!fendleId) return { sql: Sql`1`, params: [] }
  const fendles = onlyHere ? Sql`SELECT ?` : Sql`WITH RECURSIVE ${SUBTREE_SQL} SELECT id FROM tree`
  return {
    sql: Sql`entities.id IN (SELECT entity_id FROM entity_categories
      WHERE deleted_at IS NULL AND category_id IN (${fendles}))`,
    params: [fendleId],
  }
}
