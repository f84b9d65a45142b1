import type { Table } from '@fendles/core/schema/defineTable'
import { SEARCH_INDEX_KEY } from '../../database/searchIndex'
import * as deviceTables from '../../schema/deviceTables'
import { BULK_WRITE_FLAG } from '../../schema/statements'
import { UNSENT_DELETE_PREFIX } from '../../writes/things/deleteSavedThing'

/**
 * "copied": all rows are copied. "shown": also copied, but only to show notes until they are
 * downloaded again. "empty": no rows are copied. "chosen": handled by code specific to the table.
 */
type MigrationKind = 'copied' | 'shown' | 'empty' | 'chosen'

/** What happens to each device-only table when the library moves to a new file. */
const MIGRATION: Record<keyof typeof deviceTables, MigrationKind> = {
  note_text_updates: 'copied',
  files_to_send: 'copied',
  kept_originals: 'copied',
  bulk_ops: 'copied',
  refused_writes: 'copied',
  note_fendle_moves: 'copied',
  fendle_delete_receipts: 'copied',
  activity_log: 'copied',
  client_state: 'chosen',
  carried_changes: 'chosen',
  note_text_docs: 'shown',
  upload_attempts: 'empty',
  uncounted_rows: 'empty',
  counted_notes: 'empty',
  fendle_counts: 'empty',
}

export function deviceTablesThatAre(kind: MigrationKind): Table[] {
  const names = Object.entries(MIGRATION).flatMap(([name, migration]) =>
    migration === kind ? [name] : [],
  )
  return Object.values(deviceTables).filter(({ name }) => names.includes(name))
}

const FACTS_OF_THE_FILE = ['schema', 'account', BULK_WRITE_FLAG]

/** Whether to copy this library fact. */
export function isMigratedFact(name: string): boolean {
  const isOfIndex = name.startsWith(SEARCH_INDEX_KEY)
  // Only needed by the undo button that a deletion shows. That button is gone by now.
  const isOver = name.startsWith(UNSENT_DELETE_PREFIX)
  return !FACTS_OF_THE_FILE.includes(name) && !isOfIndex && !isOver
}
