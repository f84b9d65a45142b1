import { z } from 'zod'
import { timestampSchema } from '../wire/timestamp'
import { type CamelCase, camelCase } from './camelCase'
import type { ColumnKind, ColumnSpec } from './column'
import type { Table } from './defineTable'

const SCHEMAS = {
  text: z.string(),
  integer: z.int(),
  real: z.number(),
  boolean: z.boolean(),
  json: z.unknown(),
  time: timestampSchema,
  blob: z.never('Operations can’t contain binary data.'),
} satisfies Record<ColumnKind, z.ZodType>

type DefaultSchema<Spec extends ColumnSpec> = Spec['kind'] extends 'text'
  ? z.ZodType<NonNullable<Spec['id']>, NonNullable<Spec['id']>>
  : (typeof SCHEMAS)[Spec['kind']]

type CheckOf<Spec extends ColumnSpec> = Spec extends { writable: infer Check extends z.ZodType }
  ? Check
  : Spec['notNull'] extends true
    ? DefaultSchema<Spec>
    : z.ZodNullable<DefaultSchema<Spec>>

type WritableFields<T extends Table> = {
  [Name in keyof T['columns'] as T['columns'][Name]['spec'] extends { writable: true | z.ZodType }
    ? CamelCase<Name>
    : never]: CheckOf<T['columns'][Name]['spec']>
}

export type WritableValues<T extends Table> = {
  [Name in keyof WritableFields<T>]: z.output<WritableFields<T>[Name]>
}

/** The columns that operations may write, as the fields of an object schema. */
export function writableFields<T extends Table>({ columns }: T): WritableFields<T> {
  const fields = Object.entries(columns)
    .filter(([, { spec }]) => spec.writable)
    .map(([name, { spec }]) => [camelCase(name), valueSchema(spec)])
  return Object.fromEntries(fields)
}

/** What a column can contain. For a writable column, what operations may write there. */
export function valueSchema({ kind, notNull, writable }: ColumnSpec): z.ZodType {
  if (writable instanceof z.ZodType) return writable
  return notNull ? SCHEMAS[kind] : SCHEMAS[kind].nullable()
}
