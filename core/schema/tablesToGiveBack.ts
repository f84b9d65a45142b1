import { isSynced, type SyncedTable, type Table } from './defineTable'
import { fendles, noteFilings } from './fendleTables'
import { notes } from './notes'
import { note_doc_downloads, note_related } from './noteTables'
import * as sharingTables from './sharingTables'
import { syncedTableList } from './syncedTables'
import { things } from './things'

/** The server makes these rows from others. */
const DERIVED: Table[] = [...Object.values(sharingTables), note_doc_downloads, note_related]

/**
 * Notes come after what decides who can see them, and before what belongs to them. So a note that was taken off a shared
 * fendle isn't shown to its people again with the text written since.
 */
const FIRST: Table[] = [fendles, noteFilings, things, notes]

const LATER = syncedTableList.filter((table) => !DERIVED.includes(table) && !FIRST.includes(table))

/** The tables whose rows devices give back to a server that has lost them, in this order. */
export const tablesToGiveBack: SyncedTable[] = [...FIRST.filter(isSynced), ...LATER]
