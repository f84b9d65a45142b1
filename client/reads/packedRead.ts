import { joinSql, quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
import type { SqlParams } from '../database/port'
import { makeRead, type Read } from './makeRead'

export type PackedRows<Row> = {
  packed: string
  /** Never set. Only carries the type of the rows to `unpackRows`. */
  row?: Row
}

/**
 * Returns all rows as a single JSON text. For thousands of wide rows this is about three times as fast, because
 * each value is otherwise transferred separately.
 */
export function packedRead<Row>(
  { sql, params }: Read<Row>,
  columns: readonly string[],
): Read<PackedRows<Row>> {
  const fields = columns.map((name) => Sql`${quoteText(name)}, ${quoteIdent(name)}`)
  return makeRead(
    Sql`SELECT json_group_array(json_object(${joinSql(fields)})) AS packed FROM (${sql})`,
    params,
  )
}

/** Like `packedRead`, for a query that returns each row as JSON text, in the column `json_row`. */
export function packedJsonRead<Row>(sql: Sql, params: SqlParams = []): Read<PackedRows<Row>> {
  return makeRead(
    Sql`SELECT '[' || coalesce(group_concat(json_row), '') || ']' AS packed FROM (${sql})`,
    params,
  )
}

export function unpackRows<Row>([all]: readonly PackedRows<Row>[]): Row[] {
  return all ? JSON.parse(all.packed) : []
}

const unpacked = new WeakMap<object, unknown[]>()
const NO_ROWS: never[] = []

/** For long lists. Parses each result only once: live reads return the same object until it changes. */
export function unpackRowsOnce<Row>([all]: readonly PackedRows<Row>[]): Row[] {
  if (!all) return NO_ROWS
  const rows = (unpacked.get(all) as Row[] | undefined) ?? unpackRows([all])
  unpacked.set(all, rows)
  return rows
}
