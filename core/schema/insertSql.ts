import { joinSql, quoteIdent, Sql } from './sql'

export function insertSql(table: string, columns: string[]): Sql {
  const names = joinSql(columns.map(quoteIdent))
  const placeholders = columns.map(() => Sql`?`)
  return Sql`INSERT INTO ${quoteIdent(table)} (${names}) VALUES (${joinSql(placeholders)})`
}
