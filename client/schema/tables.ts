import * as calendarTables from './calendarTables'
import { isSynced, type Table } from './defineTable'
import * as deviceTables from './deviceTables'
import { entities } from './entities'
import * as fendleTables from './fendleTables'
import { items } from './items'
import * as noteTables from './noteTables'
import * as recipeTables from './recipeTables'
import * as sharingTables from './sharingTables'
import * as suggestionTables from './suggestionTables'

/** The tables whose rows the server streams. */
export const syncedTables = {
  items,
  entities,
  ...fendleTables,
  ...noteTables,
  ...suggestionTables,
  ...recipeTables,
  ...calendarTables,
  ...sharingTables,
}

/** The tables that live only on the device. */
export const localTables = { ...deviceTables }

export const allTables: Table[] = [...Object.values(syncedTables), ...Object.values(localTables)]

export const syncedTableList = allTables.filter(isSynced)

export const localTableList = allTables.filter((table) => !isSynced(table))

const byName = new Map(allTables.map((table) => [table.name, table]))

export function tableByName(name: string): Table | undefined {
  return byName.get(name)
}
