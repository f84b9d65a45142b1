import { joinSql, Sql } from '@fendles/core/schema/sql'
import { NAMED_ROWS } from '@fendles/core/search/namesOnNotes'
import { ARCHIVED_NOTES_SQL } from '@fendles/core/search/noteFilter'
import type { SearchFilter } from '@fendles/core/search/searchQuestion'
import type { SearchTerms } from '@fendles/core/search/searchTerms'
import type { LibraryReader } from '../database/port'
import { namesIndexSql } from '../schema/namesIndexStatements'
import { containsTermsSql } from './containsTerms'
import { isSearchedNoteSql, type SqlPiece } from './noteFilters'

type FoundNote = { note: number; recordingId: null; isArchived: number }

type NamesQuery = { query: SearchTerms; writtenMatches: SqlPiece }

/**
 * Finds notes that contain the search terms only in the names of their things and pages, such as the author of a book.
 * The newest come first.
 */
export function namedNotes(
  db: LibraryReader,
  filter: SearchFilter,
  { query, writtenMatches }: NamesQuery,
): Promise<FoundNote[]> {
  const isSearched = isSearchedNoteSql(Sql`i.rowid`, filter)
  const selects = NAMED_ROWS.map(({ table, from, noteId, isShown, names }) => {
    const { sql, params } = containsTermsSql(query, {
      index: namesIndexSql(table),
      table: Sql`named`,
      text: names(Sql`named`),
    })
    return {
      sql: Sql`SELECT ${noteId} FROM ${from} WHERE ${isShown(Sql`named`)} AND ${sql}`,
      params,
    }
  })
  const noteIds = joinSql(
    selects.map(({ sql }) => sql),
    ' UNION ALL ',
  )
  return db.getAll(
    Sql`SELECT i.rowid AS note, NULL AS recordingId, i.rowid IN (${ARCHIVED_NOTES_SQL}) AS isArchived
    FROM items i WHERE i.deleted_at IS NULL AND i.id IN (${noteIds}) AND ${isSearched.sql}
      AND i.rowid NOT IN (SELECT note FROM (${writtenMatches.sql}))
    ORDER BY i.created_at DESC, i.id`,
    [...selects.flatMap(({ params }) => params), ...isSearched.params, ...writtenMatches.params],
  )
}
