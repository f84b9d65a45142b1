import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import type { Database } from './database'

/** So few that they are gone in a moment. */
const ROWS_AT_ONCE = 100

/** Takes away all rows that hold a value. The caller decides after each few when to go on. */
export function* removeRows(
  db: Database,
  { table, column }: { table: string; column: string },
  value: string | number,
): Generator<void> {
  const keys = db.prepare(Sql`SELECT name FROM pragma_table_info(?) WHERE pk > 0`).all(table)
  const key = joinSql(keys.map(({ name }) => quoteIdent(String(name))))
  const remove = db.prepare(Sql`DELETE FROM ${quoteIdent(table)} WHERE (${key}) IN (
    SELECT ${key} FROM ${quoteIdent(table)} WHERE ${quoteIdent(column)} = ? LIMIT ${ROWS_AT_ONCE})`)
  while (remove.run(value).changes > 0) yield
}
