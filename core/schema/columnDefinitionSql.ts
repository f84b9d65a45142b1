import type { ColumnDefault, ColumnKind, ColumnSpec } from './column'
import { joinSql, quoteIdent, quoteText, Sql } from './sql'

const SQL_TYPES: Record<ColumnKind, Sql> = {
  text: Sql`TEXT`,
  json: Sql`TEXT`,
  time: Sql`TEXT`,
  integer: Sql`INTEGER`,
  boolean: Sql`INTEGER`,
  real: Sql`REAL`,
  blob: Sql`BLOB`,
}

export function columnDefinitionSql(name: string, spec: ColumnSpec): Sql {
  return Sql`${quoteIdent(name)} ${columnTypeSql(spec)}`
}

/** The type of a column with its constraints and default. */
export function columnTypeSql(spec: ColumnSpec): Sql {
  const parts = [
    SQL_TYPES[spec.kind],
    ...(spec.primaryKey ? [Sql`PRIMARY KEY`] : []),
    ...(spec.notNull ? [Sql`NOT NULL`] : []),
    ...(spec.default === undefined ? [] : [Sql`DEFAULT`, defaultSql(spec.default)]),
  ]
  return joinSql(parts, ' ')
}

function defaultSql(value: ColumnDefault): Sql {
  if (typeof value === 'string') return quoteText(value)
  if (typeof value === 'object') return Sql`(${value.sql})`
  return Sql`${Number(value)}`
}
