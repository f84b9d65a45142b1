import type { ColumnDefault, ColumnKind } from './column'
import type { Table } from './defineTable'

type StoredValues = {
  text: string
  integer: number
  real: number
  boolean: number
  json: string
  time: string
  blob: Uint8Array
}

type WrittenValues = Omit<StoredValues, 'boolean' | 'json'> & { boolean: boolean; json: unknown }

type Spec<T extends Table, Name extends keyof T['columns']> = T['columns'][Name]['spec']

type ValueOf<
  Values extends Record<ColumnKind, unknown>,
  T extends Table,
  Name extends keyof T['columns'],
> =
  | (Spec<T, Name>['kind'] extends 'text'
      ? NonNullable<Spec<T, Name>['id']>
      : Values[Spec<T, Name>['kind']])
  | (Spec<T, Name>['notNull'] extends true ? never : null)

type RequiredNames<T extends Table> = {
  [Name in keyof T['columns']]: Spec<T, Name> extends { notNull: true }
    ? Spec<T, Name> extends { default: ColumnDefault }
      ? never
      : Name
    : never
}[keyof T['columns']]

export type StoredRow<T extends Table> = {
  [Name in keyof T['columns']]: ValueOf<StoredValues, T, Name>
}

/** New values for some columns. A JSON column takes either a value or its JSON text. */
export type RowChanges<T extends Table> = {
  [Name in keyof T['columns']]?: ValueOf<WrittenValues, T, Name>
}

/** A new row may leave out columns that can be null or have a default. */
export type NewRow<T extends Table> = RowChanges<T> & {
  [Name in RequiredNames<T>]: ValueOf<WrittenValues, T, Name>
}
