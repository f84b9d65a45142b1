import type { z } from 'zod'
import type { Sql } from './sql'

/** How a value is stored: booleans as 1 and 0, json as its text, a time as UTC text with six fraction digits. */
export type ColumnKind = 'text' | 'integer' | 'real' | 'boolean' | 'json' | 'time' | 'blob'

export type ColumnDefault = string | number | boolean | { sql: Sql }

export type ColumnSpec = {
  kind: ColumnKind
  notNull: boolean
  primaryKey: boolean
  default?: ColumnDefault
  /** Says whose id a text is. Only the type knows it, no column has it as a value. */
  id?: string
  /** The server's column that fills this one, where its name differs. */
  from?: string
  /** True, or the check of its values, where operations of phones may carry it. */
  writable?: unknown
}

/** Each modifier gives a new column. What it sets shows in the type, so row types can follow. */
export type Column<Spec extends ColumnSpec = ColumnSpec> = {
  readonly spec: Spec
  notNull(): Column<Spec & { notNull: true }>
  default(value: ColumnDefault): Column<Spec & { default: ColumnDefault }>
  from(name: string): Column<Spec>
  primaryKey(): Column<Spec & { notNull: true; primaryKey: true }>
  /** Lets phones set it, to whatever it can hold. Without this, a column is the server's alone. */
  writable(): Column<Spec & { writable: true }>
  /** Lets phones set it, to what passes the check. */
  writableAs<Check extends z.ZodType>(check: Check): Column<Spec & { writable: Check }>
}

export const c = {
  text: () => columnOf('text'),
  /** The id of a row, as text. */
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
