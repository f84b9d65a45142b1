import type { DatabaseSync } from 'node:sqlite'
import { columnDefinition } from '@fendles/core/schema/columnDefinition'
import { isSynced, type SyncedTable, type Table } from '@fendles/core/schema/defineTable'
import { quoteIdent, quoteText } from '@fendles/core/schema/quoteIdent'
import { syncedTableList } from '@fendles/core/schema/syncedTables'
import { ownBucket } from '../sync/buckets'
import { transaction } from './database'
import {
  accepted_merges,
  agent_runs,
  asked_mentions,
  asked_recipes,
  asked_things,
  change_sets,
  chat_attachment_contents,
  chat_attachments,
  chat_threads,
  chat_turns,
  fendle_twins,
  file_words,
  import_batches,
  import_notes,
  kept_pictures,
  librarian_acts,
  librarian_changes,
  librarian_looks,
  note_documents,
  note_writers,
  older_notes_runs,
  pairing_codes,
  recipe_origins,
  removed_lines,
  restore_reviews,
  share_captures,
  sorted_notes,
  source_words,
  task_receipts,
  thing_pictures,
} from './serverTables'

/** Every table whose rows belong to an account. */
export const accountTables: Table[] = [
  ...syncedTableList,
  share_captures,
  note_documents,
  note_writers,
  task_receipts,
  recipe_origins,
  removed_lines,
  fendle_twins,
  accepted_merges,
  asked_mentions,
  asked_recipes,
  asked_things,
  restore_reviews,
  source_words,
  file_words,
  kept_pictures,
  thing_pictures,
  change_sets,
  chat_attachment_contents,
  chat_attachments,
  chat_threads,
  chat_turns,
  librarian_acts,
  librarian_changes,
  librarian_looks,
  agent_runs,
  older_notes_runs,
  sorted_notes,
  pairing_codes,
  import_batches,
  import_notes,
]

/**
 * The rows of all accounts in the phone's own tables, each table with one more column for the
 * account. Triggers write every change into the sync log, so no writer can forget to send it.
 */
export function createLibraryTables(db: DatabaseSync): void {
  transaction(db, () => {
    const isLogEmpty = !db.prepare('SELECT 1 FROM sync_log').get()
    for (const table of accountTables) {
      const hasNewColumns = createAccountTable(db, table)
      // Devices can't take in a row that lacks a column, so all rows are then logged anew.
      if (isLogEmpty || hasNewColumns) db.exec(`UPDATE ${quoteIdent(table.name)} SET "id" = "id"`)
    }
  })
}

/** Says whether a table from before got new columns. */
function createAccountTable(db: DatabaseSync, table: Table): boolean {
  const name = quoteIdent(table.name)
  const columns = Object.entries(table.columns)
  const definitions = columns.map(([column, { spec }]) =>
    columnDefinition(column, { ...spec, primaryKey: false }),
  )
  db.exec(`CREATE TABLE IF NOT EXISTS ${name} (
    "account" TEXT NOT NULL, ${definitions.join(', ')}, PRIMARY KEY ("account", "id"))`)

  const existing = db.prepare('SELECT name FROM pragma_table_info(?)').all(table.name)
  const names = new Set(existing.map((row) => row.name))
  const added = definitions.filter((_, index) => !names.has(columns[index]?.[0] ?? ''))
  for (const definition of added) db.exec(`ALTER TABLE ${name} ADD COLUMN ${definition}`)
  for (const { name: index, columns: indexed } of table.indexes) {
    const on = ['account', ...indexed].map(quoteIdent).join(', ')
    db.exec(`CREATE INDEX IF NOT EXISTS ${quoteIdent(index)} ON ${name} (${on})`)
  }
  if (isSynced(table)) for (const statement of syncTriggers(table)) db.exec(statement)
  return added.length > 0
}

/** The log says which rows changed. What they hold now, devices get from the rows themselves. */
function syncTriggers({ name, sync }: SyncedTable): string[] {
  const events = [
    ['insert', 'NEW', 'PUT'],
    ['update', 'NEW', 'PUT'],
    ['delete', 'OLD', 'REMOVE'],
  ] as const
  return events.map(([event, side, op]) => {
    const trigger = quoteIdent(`${name}_sync_${event}`)
    return `
      DROP TRIGGER IF EXISTS ${trigger};
      CREATE TRIGGER ${trigger} AFTER ${event.toUpperCase()} ON ${quoteIdent(name)} BEGIN
        INSERT INTO sync_log (bucket, priority, op, object_type, object_id)
          VALUES (${side}."account" || ${quoteText(ownBucket('', sync.priority))}, ${sync.priority}, '${op}',
            ${quoteText(sync.serverTable)}, ${side}."id");
      END`
  })
}
