import { sixDigitTime } from '../dates/rowTime'
import { camelCase } from './camelCase'
import type { ColumnSpec } from './column'
import type { Table } from './defineTable'
import type { RowChanges } from './rowTypes'
import type { WritableValues } from './writableFields'

/** Converts a payload's field names to column names. Leaves out fields that aren't writable. */
export function columnsOf<T extends Table>(
  table: T,
  payload: Partial<WritableValues<T>>,
): RowChanges<T> {
  const columns: Record<string, unknown> = {}
  const writable = writableColumns(table)
  for (const [field, value] of Object.entries(payload)) {
    const column = writable.get(field)
    if (!column || value === undefined) continue
    columns[column.name] =
      column.kind === 'time' && typeof value === 'string' ? sixDigitTime(value) : value
  }
  // The type of `payload` guarantees that the values fit.
  return columns as RowChanges<T>
}

type Writable = Map<string, { name: string; kind: ColumnSpec['kind'] }>

const cachedColumns = new WeakMap<Table, Writable>()

/** The columns by their names in payloads. Cached, because they are needed for every row written. */
function writableColumns(table: Table): Writable {
  const found =
    cachedColumns.get(table) ??
    new Map(
      Object.entries(table.columns)
        .filter(([, { spec }]) => spec.writable)
        .map(([name, { spec }]) => [camelCase(name), { name, kind: spec.kind }]),
    )
  cachedColumns.set(table, found)
  return found
}
