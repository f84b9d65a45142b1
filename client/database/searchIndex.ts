import {
  SEARCH_INDEX_DROP_STATEMENTS,
  SEARCH_INDEX_FILL_STATEMENTS,
  SEARCH_INDEX_TABLE_STATEMENTS,
  SEARCH_INDEX_TRIGGER_STATEMENTS,
} from '../schema/searchIndexStatements'
import { readDeviceState, removeClientState, writeClientState } from './clientState'
import type { LibraryDatabase, LibraryReader, LibraryTransaction } from './port'

/** The row of this name in `client_state` says that notes and things can be searched. */
export const SEARCH_INDEX_KEY = 'search_index'

/** Runs after the first download, because building the index once is far quicker than keeping it. */
export function buildSearchIndex(db: LibraryDatabase, value: string): Promise<void> {
  return db.writeTransaction((tx) => buildSearchIndexIn(tx, value))
}

export async function buildSearchIndexIn(tx: LibraryTransaction, value: string): Promise<void> {
  const statements = [
    ...SEARCH_INDEX_TABLE_STATEMENTS,
    ...SEARCH_INDEX_FILL_STATEMENTS,
    ...SEARCH_INDEX_TRIGGER_STATEMENTS,
  ]
  for (const statement of statements) await tx.execute(statement)
  await writeClientState(tx, SEARCH_INDEX_KEY, value)
}

export async function dropSearchIndex(tx: LibraryTransaction): Promise<void> {
  for (const statement of SEARCH_INDEX_DROP_STATEMENTS) await tx.execute(statement)
  await removeClientState(tx, SEARCH_INDEX_KEY)
}

export async function isSearchIndexBuilt(db: LibraryReader): Promise<boolean> {
  return (await readDeviceState(db, SEARCH_INDEX_KEY)) !== null
}
