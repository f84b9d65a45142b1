import { isSynced, type SyncedTable, type Table } from './defineTable'
import { fendles, noteFilings } from './fendleTables'
import { notes } from './notes'
import { note_doc_downloads, note_related } from './noteTables'
import * as sharingTables from './sharingTables'
import { syncedTableList } from './syncedTables'
import { things } from './things'

/** The server derives the rows of these tables from other tables. */
const DERIVED: Table[] = [...Object.values(sharingTables), note_doc_downloads, note_related]

/**
 * Fendles and filings come before notes, because they decide who can see a note. Otherwise, if a note had been taken off
 * a shared fendle, the fendle's members could read text that was written later.
 */
const FIRST: Table[] = [fendles, noteFilings, things, notes]

const LATER = syncedTableList.filter((table) => !DERIVED.includes(table) && !FIRST.includes(table))

/** The tables whose rows devices give back to a server that has lost them, in this order. */
export const tablesToGiveBack: SyncedTable[] = [...FIRST.filter(isSynced), ...LATER]
