import { joinSql, quoteText, Sql } from '@fendles/core/schema/sql'
import type { LibraryReader, SqlParams, SqlRow } from '../database/port'

/** A statement with its parameters, to be read once or live. */
export type Read<Row = SqlRow> = {
  sql: Sql
  params: SqlParams
  /** How far a live answer may lag: `LiveQuery` says what for. */
  throttleMs?: number
  /** Never set: it only carries the type of the rows to whoever runs the read. */
  row?: Row
}

export function makeRead<Row = SqlRow>(sql: Sql, params: SqlParams = []): Read<Row> {
  return { sql, params }
}

export function readOnce<Row>(db: LibraryReader, { sql, params }: Read<Row>): Promise<Row[]> {
  return db.getAll(sql, params)
}

/** A row as one JSON text. Its names are those of a type, never what somebody wrote. */
export function jsonObjectSql(values: Readonly<Record<string, Sql>>): Sql {
  const fields = Object.entries(values).map(([name, value]) => Sql`${quoteText(name)}, ${value}`)
  return Sql`json_object(${joinSql(fields)})`
}

/**
 * A list as one parameter, its JSON text. With a parameter for each id, a page of all notes would
 * need more of them than SQLite takes.
 */
export const JSON_LIST_SQL = Sql`(SELECT value FROM json_each(?))`
