import type { z } from 'zod'
import type { Sql } from './sql'

/** How values are stored: booleans as 1 and 0, JSON as text, times as UTC text with six fraction digits. */
export type ColumnKind = 'text' | 'integer' | 'real' | 'boolean' | 'json' | 'time' | 'blob'

export type ColumnDefault = string | number | boolean | { sql: Sql }

export type ColumnSpec = {
  kind: ColumnKind
  notNull: boolean
  primaryKey: boolean
  default?: ColumnDefault
  /** The type of id that a text column holds. Only exists in types, never at runtime. */
  id?: string
  /** The column's name in the sync stream, if it differs. */
  from?: string
  /** True, or a schema for the values, if operations may write this column. */
  writable?: unknown
}

/** Each modifier returns a new column with its own TypeScript type. Row types are derived from these. */
export type Column<Spec extends ColumnSpec = ColumnSpec> = {
  readonly spec: Spec
  notNull(): Column<Spec & { notNull: true }>
  default(value: ColumnDefault): Column<Spec & { default: ColumnDefault }>
  from(name: string): Column<Spec>
  primaryKey(): Column<Spec & { notNull: true; primaryKey: true }>
  /** Lets operations write the column. */
  writable(): Column<Spec & { writable: true }>
  writableAs<Check extends z.ZodType>(check: Check): Column<Spec & { writable: Check }>
}

export const c = {
  text: () => columnOf('text'),
  id: <Id extends string>() => columnOf<'text', Id>('text'),
  integer: () => columnOf('integer'),
  real: () => columnOf('real'),
  boolean: () => columnOf('boolean'),
  json: () => columnOf('json'),
  time: () => columnOf('time'),
  blob: () => columnOf('blob'),
}

function columnOf<Kind extends ColumnKind, Id extends string = string>(
  kind: Kind,
): Column<ColumnSpec & { kind: Kind; id?: Id }> {
  return column({ kind, notNull: false, primaryKey: false })
}

function column<Spec extends ColumnSpec>(spec: Spec): Column<Spec> {
  return {
    spec,
    notNull: () => column({ ...spec, notNull: true }),
    default: (value) => column({ ...spec, default: value }),
    from: (name) => column({ ...spec, from: name }),
    primaryKey: () => column({ ...spec, notNull: true, primaryKey: true }),
    writable: () => column({ ...spec, writable: true }),
    writableAs: (check) => column({ ...spec, writable: check }),
  }
}
