import { columnDefinitionSql } from '@fendles/core/schema/columnDefinitionSql'
import { isSynced, type SyncedTable, type Table } from '@fendles/core/schema/defineTable'
import { joinSql, quoteIdent, quoteText, Sql } from '@fendles/core/schema/sql'
import { syncedTableList } from '@fendles/core/schema/syncedTables'
import { ownBucket } from '../sync/buckets'
import { type Database, transaction } from './database'
import * as serverTables from './serverTables'

/**
 * Most tables whose rows belong to an account. The others, such as `stored_files`, are created by the code that uses
 * them.
 */
export const accountTables: Table[] = [...syncedTableList, ...Object.values(serverTables)]

/** Columns that contain the id of a note to which the row belongs. */
export const NOTE_COLUMNS = [
  'item_id',
  'note_id',
  'related_id',
  'related_item_id',
  'item_a',
  'item_b',
  'primary_item_id',
  'candidate_item_id',
]

/**
 * Creates the tables that don't exist yet. Triggers record every change to a synced table in the sync log, so the code
 * that changes rows doesn't have to. `changed` names existing tables whose columns have just changed.
 */
export function createLibraryTables(db: Database, changed: ReadonlySet<string>): void {
  transaction(db, () => {
    const isLogEmpty = !db.prepare(Sql`SELECT 1 FROM sync_log`).get()
    for (const table of accountTables) {
      createAccountTable(db, table)
      // This update changes no values, but the triggers add all rows to the sync log. Devices then
      // download the rows again, with the new columns.
      if (isSynced(table) && (isLogEmpty || changed.has(table.name)))
        db.exec(Sql`UPDATE ${quoteIdent(table.name)} SET "id" = "id"`)
    }
  })
}

function createAccountTable(db: Database, table: Table): void {
  const name = quoteIdent(table.name)
  const definitions = Object.entries(table.columns).map(([column, { spec }]) =>
    columnDefinitionSql(column, { ...spec, primaryKey: false }),
  )
  db.exec(Sql`CREATE TABLE IF NOT EXISTS ${name} (
    "account" TEXT NOT NULL, ${joinSql(definitions)}, PRIMARY KEY ("account", "id"))`)
  for (const { name: index, columns: indexed } of table.indexes) {
    const on = joinSql(['account', ...indexed].map(quoteIdent))
    db.exec(Sql`CREATE INDEX IF NOT EXISTS ${quoteIdent(index)} ON ${name} (${on})`)
  }
  if (isSynced(table)) for (const statement of syncTriggers(table)) db.exec(statement)
}

/** The log only records which rows have changed. Their values are read from the rows when a device syncs. */
function syncTriggers({ name, sync }: SyncedTable): Sql[] {
  const events = [
    [Sql`INSERT`, Sql`NEW`, 'PUT'],
    [Sql`UPDATE`, Sql`NEW`, 'PUT'],
    [Sql`DELETE`, Sql`OLD`, 'REMOVE'],
  ] as const
  return events.map(([event, side, op]) => {
    const trigger = quoteIdent(`${name}_sync_${event.toLowerCase()}`)
    return Sql`
      DROP TRIGGER IF EXISTS ${trigger};
      CREATE TRIGGER ${trigger} AFTER ${event} ON ${quoteIdent(name)} BEGIN
        INSERT INTO sync_log (bucket, priority, op, object_type, object_id)
          VALUES (${side}."account" || ${quoteText(ownBucket('', sync.priority))}, ${sync.priority}, ${quoteText(op)},
            ${quoteText(sync.serverTable)}, ${side}."id");
      END`
  })
}
