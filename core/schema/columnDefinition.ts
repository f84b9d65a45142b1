import type { ColumnDefault, ColumnKind, ColumnSpec } from './column'
import { quoteIdent, quoteText } from './quoteIdent'

const SQL_TYPES: Record<ColumnKind, string> = {
  text: 'TEXT',
  json: 'TEXT',
  time: 'TEXT',
  integer: 'INTEGER',
  boolean: 'INTEGER',
  real: 'REAL',
  blob: 'BLOB',
}

/** The column as `CREATE TABLE` and `ALTER TABLE` have it. */
export function columnDefinition(name: string, spec: ColumnSpec): string {
  return [
    quoteIdent(name),
    SQL_TYPES[spec.kind],
    ...(spec.primaryKey ? ['PRIMARY KEY'] : []),
    ...(spec.notNull ? ['NOT NULL'] : []),
    ...(spec.default === undefined ? [] : ['DEFAULT', defaultSql(spec.default)]),
  ].join(' ')
}

function defaultSql(value: ColumnDefault): string {
  if (typeof value === 'string') return quoteText(value)
  if (typeof value === 'object') return `(${value.sql})`
  return String(Number(value))
}
