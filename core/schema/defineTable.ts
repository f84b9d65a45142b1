import type { Column } from './column'
import type { Sql } from './sql'

export type Columns = Record<string, Column>

export type TableIndex = {
  /** Must be unique in the whole database. */
  name: string
  columns: string[]
  unique?: boolean
  /** The condition of a partial index, with columns in backquotes. */
  where?: Sql
}

export type TableSync = {
  /** The table's name on the server and in the sync stream. */
  serverTable: string
  /** The order in which a device downloads tables: 1 first, 3 last. */
  priority: number
}

/** Tables without a `sync` section exist only on the device. */
export type Table<TableColumns extends Columns = Columns> = {
  name: string
  columns: TableColumns
  indexes: TableIndex[]
  sync: TableSync | null
}

export type SyncedTable = Table & { sync: TableSync }

export function defineTable<TableColumns extends Columns>(
  name: string,
  columns: TableColumns,
  options: { indexes?: TableIndex[]; sync?: TableSync } = {},
): Table<TableColumns> {
  return { name, columns, indexes: options.indexes ?? [], sync: options.sync ?? null }
}

export function isSynced(table: Table): table is SyncedTable {
  return table.sync !== null
}

export function primaryKeyOf(table: Table): string {
  const key = Object.keys(table.columns).find((name) => table.columns[name]?.spec.primaryKey)
  if (key === undefined) throw new Error(`Table ${table.name} has no primary key.`)
  return key
}
