import { FENDLES_INSIDE_SQL } from '@fendles/core/fendles/notesOnFendles'
import { Sql } from '@fendles/core/schema/sql'
import type { SearchFilter } from '@fendles/core/search/searchQuestion'
import type { SearchTerms } from '@fendles/core/search/searchTerms'
import { containsTermsSql } from './containsTerms'
import type { SqlPiece } from './noteFilters'

export function nameContainsSql(query: SearchTerms): SqlPiece {
  return containsTermsSql(query, {
    index: Sql`entities_fts`,
    table: Sql`entities`,
    text: Sql`entities.name`,
  })
}

export function isThingInScopeSql({ fendleId, onlyHere }: SearchFilter): SqlPiece {
  if (!fendleId) return { sql: Sql`1`, params: [] }
  const fendles = onlyHere
    ? Sql`SELECT ?`
    : Sql`WITH RECURSIVE ${FENDLES_INSIDE_SQL} SELECT id FROM inside`
  return {
    sql: Sql`entities.id IN (SELECT entity_id FROM entity_categories
      WHERE deleted_at IS NULL AND category_id IN (${fendles}))`,
    params: [fendleId],
  }
}
