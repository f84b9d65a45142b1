import { joinSql, Sql } from '@fendles/core/schema/sql'
import type { SearchTerms } from '@fendles/core/search/searchTerms'
import type { SqlPiece } from './noteSets'

type SearchedText = {
  index: Sql
  /** The alias of the indexed table in the query. */
  table: Sql
  column: Sql
}

export function containsTermsSql(
  { match, inside }: Pick<SearchTerms, 'match' | 'inside'>,
  { index, table, column }: SearchedText,
): SqlPiece {
  const matchesIndex = Sql`${table}.rowid IN (SELECT rowid FROM ${index} WHERE ${index} MATCH ?)`
  const conditions = [
    ...(match === null ? [] : [matchesIndex]),
    ...inside.map(() => Sql`instr(lower(${table}.${column}), lower(?)) > 0`),
  ]
  return {
    sql: Sql`(${joinSql(conditions, ' AND ')})`,
    params: [...(match === null ? [] : [match]), ...inside],
  }
}
