import { Sql } from '../schema/sql'
import { hasFileSql } from './fileLinks'

export const isInTextSql = (fileId: Sql, noteId: Sql, notes = Sql`items`) => Sql`EXISTS (
  SELECT 1 FROM ${notes} WHERE id = ${noteId} AND ${hasFileSql(Sql`content`, fileId)})`

/**
 * Whether a file still belongs to its note. Files shown in the note's text (`display_inline`) no longer do once they are
 * deleted from it.
 */
export const isInNoteSql = (fileId: Sql, noteId: Sql) =>
  Sql`(display_inline IS NOT 1 OR ${isInTextSql(fileId, noteId)})`
