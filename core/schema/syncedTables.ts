import * as calendarTables from './calendarTables'
import { isSynced, type Table } from './defineTable'
import * as fendleTables from './fendleTables'
import { notes } from './notes'
import * as noteTables from './noteTables'
import * as recipeTables from './recipeTables'
import * as sharingTables from './sharingTables'
import * as suggestionTables from './suggestionTables'
import { things } from './things'

const syncedTables = {
  notes,
  things,
  ...fendleTables,
  ...noteTables,
  ...suggestionTables,
  ...recipeTables,
  ...calendarTables,
  ...sharingTables,
}

const tables: Table[] = Object.values(syncedTables)

export const syncedTableList = tables.filter(isSynced)
