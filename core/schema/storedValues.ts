import type { ColumnKind } from './column'
import type { Table } from './defineTable'
import { WriteContractError } from './writeContractError'

export type SqlValue = string | number | null | Uint8Array

export function storedValues(table: Table, values: Record<string, unknown>): Map<string, SqlValue> {
  const given = Object.entries(values).filter(([, value]) => value !== undefined)
  return new Map(
    given.map(([column, value]) => {
      const spec = table.columns[column]?.spec
      if (!spec) throw new WriteContractError(`Table ${table.name} has no column ${column}.`)
      if (spec.kind === 'blob' && value !== null && !(value instanceof Uint8Array)) {
        throw new WriteContractError(`Column ${table.name}.${column} holds bytes.`)
      }
      const stored = storedValue(spec.kind, value)
      // SQLite would accept a larger number, but then queries that return the row would fail.
      if (spec.kind === 'integer' && stored !== null && !Number.isSafeInteger(stored)) {
        throw new WriteContractError(`Column ${table.name}.${column} holds whole numbers.`)
      }
      return [column, stored]
    }),
  )
}

function storedValue(kind: ColumnKind, value: unknown): SqlValue {
  if (value === null) return null
  if (kind === 'boolean') return value ? 1 : 0
  if (typeof value === 'string' || value instanceof Uint8Array) return value
  return kind === 'json' ? JSON.stringify(value) : Number(value)
}
