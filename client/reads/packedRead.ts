import { joinSql, quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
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

export function unpackRows<Row>([all]: readonly PackedRows<Row>[]): Row[] {
  return all ? JSON.parse(all.packed) : []
}
