import { joinSql, Sql } from '@fendles/core/schema/sql'
import type { SearchTerms } from '@fendles/core/search/searchTerms'
import { columnContainsSql } from '../reads/notes/noteConditions'
import type { SqlPiece } from './noteFilters'

type SearchedText = {
  index: Sql
  /** The alias of the indexed table in the query. */
  table: Sql
  text: Sql
}

/** True for rows with all terms: `match` is looked up in the full-text index, `inside` anywhere in `text`. */
export function containsTermsSql(
  { match, inside }: Pick<SearchTerms, 'match' | 'inside'>,
  { index, table, text }: SearchedText,
): SqlPiece {
  const matchesIndex = Sql`${table}.rowid IN (SELECT rowid FROM ${index} WHERE ${index} MATCH ?)`
  const contains = inside.map((term) => columnContainsSql(text, term))
  const conditions = [...(match === null ? [] : [matchesIndex]), ...contains.map(({ sql }) => sql)]
  return {
    sql: Sql`(${joinSql(conditions, ' AND ')})`,
    params: [...(match === null ? [] : [match]), ...contains.flatMap(({ params }) => params)],
  }
}
