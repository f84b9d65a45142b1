import type { Table } from '@fendles/core/schema/defineTable'
import { SEARCH_INDEX_KEY } from '../../database/searchIndex'
import * as deviceTables from '../../schema/deviceTables'
import { BULK_WRITE_FLAG } from '../../schema/statements'
import { UNSENT_DELETE_PREFIX } from '../../writes/things/deleteSavedThing'

/**
 * "carried": all rows are copied. "shown": all rows are copied, but only until the server's arrive. "anew": the
 * new file creates its own. "chosen": only some rows are copied, or in another form.
 */
type MigrationKind = 'carried' | 'shown' | 'anew' | 'chosen'

/** What happens to each device-only table when the library moves to a new file. */
const MIGRATION: Record<keyof typeof deviceTables, MigrationKind> = {
  note_text_updates: 'carried',
  files_to_send: 'carried',
  kept_originals: 'carried',
  bulk_ops: 'carried',
  refused_writes: 'carried',
  note_fendle_moves: 'carried',
  fendle_delete_receipts: 'carried',
  activity_log: 'carried',
  client_state: 'chosen',
  carried_changes: 'chosen',
  note_text_docs: 'shown',
  upload_attempts: 'anew',
  uncounted_rows: 'anew',
  counted_notes: 'anew',
  fendle_counts: 'anew',
}

export function deviceTablesThatAre(kind: MigrationKind): Table[] {
  const names = Object.entries(MIGRATION).flatMap(([name, migration]) =>
    migration === kind ? [name] : [],
  )
  return Object.values(deviceTables).filter(({ name }) => names.includes(name))
}

/** These facts describe the file itself. */
const FACTS_OF_THE_FILE = ['schema', 'account', BULK_WRITE_FLAG]

export function isCarriedFact(name: string): boolean {
  const isOfIndex = name.startsWith(SEARCH_INDEX_KEY)
  // These facts are for undoing the deletion of a thing, but the message with the undo button is gone by now.
  const isOver = name.startsWith(UNSENT_DELETE_PREFIX)
  return !FACTS_OF_THE_FILE.includes(name) && !isOfIndex && !isOver
}
