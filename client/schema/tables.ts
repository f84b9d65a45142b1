import type { Table } from '@fendles/core/schema/defineTable'
import { syncedTableList } from '@fendles/core/schema/syncedTables'
import * as deviceTables from './deviceTables'

export const localTableList: Table[] = Object.values(deviceTables)

export const allTables: Table[] = [...syncedTableList, ...localTableList]

const byName = new Map(allTables.map((table) => [table.name, table]))

export function tableByName(name: string): Table | undefined {
  return byName.get(name)
}
