import { joinSql, quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from './makeRead'

/** All rows of a read as one JSON text. */
export type PackedRows<Row> = {
  packed: string
  /** Never set: it only carries the type of the rows to `unpackRows`. */
  row?: Row
}

/**
 * Thousands of wide rows come about three times as fast in one piece, because otherwise each value
 * makes its own way out of the database.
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
