import { joinSql, quoteText, Sql } from '@fendles/core/schema/sql'
import type { LibraryReader, SqlParams, SqlRow } from '../database/port'

/** A query with its parameters, to run once or live. */
export type Read<Row = SqlRow> = {
  sql: Sql
  params: SqlParams
  /** How long live results may lag behind. See `LiveQuery`. */
  throttleMs?: number
  /** Never set. Only carries the type of the rows. */
  row?: Row
}

export function makeRead<Row = SqlRow>(sql: Sql, params: SqlParams = []): Read<Row> {
  return { sql, params }
}

export function readOnce<Row>(db: LibraryReader, { sql, params }: Read<Row>): Promise<Row[]> {
  return db.getAll(sql, params)
}

/** Builds a row as JSON text. The names must be property names from our code, never user input. */
export function jsonObjectSql(values: Readonly<Record<string, Sql>>): Sql {
  const fields = Object.entries(values).map(([name, value]) => Sql`${quoteText(name)}, ${value}`)
  return Sql`json_object(${joinSql(fields)})`
}

/** Passes a list as a single JSON parameter, because SQLite limits the number of parameters. */
export const JSON_LIST_SQL = Sql`(SELECT value FROM json_each(?))`
