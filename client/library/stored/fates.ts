import type { Table } from '@fendles/core/schema/defineTable'
import { SEARCH_INDEX_KEY } from '../../database/searchIndex'
import * as deviceTables from '../../schema/deviceTables'
import { BULK_WRITE_FLAG } from '../../schema/statements'
import { UNSENT_DELETE_PREFIX } from '../../writes/things/deleteSavedThing'

/**
 * "carried": every row comes along. "shown": the same, but only until the server's own arrive. "anew":
 * the new file makes its own. "chosen": some rows come, or in another form.
 */
type Fate = 'carried' | 'shown' | 'anew' | 'chosen'

/** What becomes of a device's own tables when the library moves into a new file. */
const FATE: Record<keyof typeof deviceTables, Fate> = {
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

export function deviceTablesThatAre(fate: Fate): Table[] {
  const names = Object.entries(FATE).flatMap(([name, its]) => (its === fate ? [name] : []))
  return Object.values(deviceTables).filter(({ name }) => names.includes(name))
}

/** These facts are about the file itself. */
const FACTS_OF_THE_FILE = ['schema', 'account', BULK_WRITE_FLAG]

export function isCarriedFact(name: string): boolean {
  const isOfIndex = name.startsWith(SEARCH_INDEX_KEY)
  // Nobody can take such a delete back any more: the message that offers it is gone.
  const isOver = name.startsWith(UNSENT_DELETE_PREFIX)
  return !FACTS_OF_THE_FILE.includes(name) && !isOfIndex && !isOver
}
