import type { SearchTerms } from '@fendles/core/search/searchTerms'
import type { SqlPiece } from './noteSets'

type SearchedText = {
  index: 'items_fts' | 'entities_fts' | 'recordings_fts'
  /** What the statement calls the table of that index. */
  table: string
  column: string
}

/** A condition on a row: its text says all the words. */
export function saysTermsSql(
  { match, inside }: Pick<SearchTerms, 'match' | 'inside'>,
  { index, table, column }: SearchedText,
): SqlPiece {
  const isIndexed = `${table}.rowid IN (SELECT rowid FROM ${index} WHERE ${index} MATCH ?)`
  const conditions = [
    ...(match === null ? [] : [isIndexed]),
    ...inside.map(() => `instr(lower(${table}.${column}), lower(?)) > 0`),
  ]
  return {
    sql: `(${conditions.join(' AND ')})`,
    params: [...(match === null ? [] : [match]), ...inside],
  }
}
