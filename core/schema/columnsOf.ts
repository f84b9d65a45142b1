import { sixDigitTime } from '../dates/rowTime'
import { camelCase } from './camelCase'
import type { Table } from './defineTable'
import type { RowChanges } from './rowTypes'
import type { WritableValues } from './writableFields'

/** Picks the fields of a payload that are columns, under their column names. */
export function columnsOf<T extends Table>(
  table: T,
  payload: Partial<WritableValues<T>>,
): RowChanges<T> {
  const fields: Record<string, unknown> = payload
  const columns: Record<string, unknown> = {}
  for (const [column, { spec }] of Object.entries(table.columns)) {
    const value = spec.writable ? fields[camelCase(column)] : undefined
    if (value === undefined) continue
    columns[column] =
      spec.kind === 'time' && typeof value === 'string' ? sixDigitTime(value) : value
  }
  // The payload's schema has already validated the values.
  return columns as RowChanges<T>
}
