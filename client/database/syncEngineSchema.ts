import { isSynced } from '@fendles/core/schema/defineTable'
import { Schema } from '@powersync/common'
import { applyStatementsFor } from '../schema/syncStatements'
import { allTables } from '../schema/tables'

/** Tells the sync engine how to write downloaded rows. We create the tables ourselves. */
export function buildSyncEngineSchema(): Schema {
  const schema = new Schema({})
  schema.withRawTables(
    Object.fromEntries(
      allTables
        .filter(isSynced)
        .map((table) => [table.sync.serverTable, applyStatementsFor(table)]),
    ),
  )
  return schema
}
