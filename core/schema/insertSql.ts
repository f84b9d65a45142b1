import { joinSql, quoteIdent, Sql } from './sql'

/** Takes the values of the columns as parameters, in their order. */
export function insertSql(table: string, columns: string[]): Sql {
  const names = joinSql(columns.map(quoteIdent))
  const places = columns.map(() => Sql`?`)
  return Sql`INSERT INTO ${quoteIdent(table)} (${names}) VALUES (${joinSql(places)})`
}
