import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import type { Database } from './database'

/** Few enough to delete without a noticeable pause. */
const MAX_ROWS_PER_BATCH = 100

/** Deletes one batch each time the caller asks for the next value. */
export function* removeRows(
  db: Database,
  { table, column }: { table: string; column: string },
  value: string | number,
): Generator<void> {
  const keys = db.prepare(Sql`SELECT name FROM pragma_table_info(?) WHERE pk > 0`).all(table)
  const key = joinSql(keys.map(({ name }) => quoteIdent(String(name))))
  const remove = db.prepare(Sql`DELETE FROM ${quoteIdent(table)} WHERE (${key}) IN (
    SELECT ${key} FROM ${quoteIdent(table)} WHERE ${quoteIdent(column)} = ? LIMIT ${MAX_ROWS_PER_BATCH})`)
  while (remove.run(value).changes > 0) yield
}
