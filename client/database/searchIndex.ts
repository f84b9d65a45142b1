import { Sql } from '@fendles/core/schema/sql'
import {
  SEARCH_INDEX_DROP_STATEMENTS,
  SEARCH_INDEX_FILLINGS,
  SEARCH_INDEX_TABLE_STATEMENTS,
  SEARCH_INDEX_TRIGGER_DROP_STATEMENTS,
  SEARCH_INDEX_TRIGGER_STATEMENTS,
} from '../schema/searchIndexStatements'
import { readDeviceState, removeClientState, writeClientState } from './clientState'
import type { LibraryDatabase, LibraryReader, LibraryTransaction } from './port'

/** The row of this name in `client_state` says that notes and things can be searched. */
export const SEARCH_INDEX_KEY = 'search_index'

/** So many rows take a fraction of a second, also on a slow phone. */
const ROWS_A_PART = 1000

/**
 * Runs after the first download, because building the index once is far quicker than keeping it. What
 * the person reads or changes meanwhile waits for one part of it at most, and so does the end of the
 * session: after the signal, the index is left to be begun anew.
 */
export async function buildSearchIndex(
  db: LibraryDatabase,
  value: string,
  signal?: AbortSignal,
): Promise<void> {
  await db.writeTransaction(async (tx) => {
    await dropSearchIndex(tx)
    for (const statement of SEARCH_INDEX_TABLE_STATEMENTS) await tx.execute(statement)
    for (const { triggers } of SEARCH_INDEX_FILLINGS) {
      for (const statement of triggers) await tx.execute(statement)
    }
  })
  while (await db.writeTransaction(fillPart)) {
    if (signal?.aborted) return
  }
  await db.writeTransaction(async (tx) => {
    // Rows that came since the last part.
    while (await fillPart(tx)) {}
    for (const statement of SEARCH_INDEX_TRIGGER_DROP_STATEMENTS) await tx.execute(statement)
    for (const statement of SEARCH_INDEX_TRIGGER_STATEMENTS) await tx.execute(statement)
    for (const { filledTo } of SEARCH_INDEX_FILLINGS) await removeClientState(tx, filledTo)
    await writeClientState(tx, SEARCH_INDEX_KEY, value)
  })
}

/** Puts the next rows into the index; false when all are in it. */
async function fillPart(tx: LibraryTransaction): Promise<boolean> {
  for (const { table, fillPart, filledTo } of SEARCH_INDEX_FILLINGS) {
    const from = Number(await readDeviceState(tx, filledTo))
    const next = await tx.get<{ to: number | null }>(
      Sql`SELECT max(part.id) AS "to" FROM (
        SELECT rowid AS id FROM "${table}" WHERE rowid > ? ORDER BY rowid LIMIT ?) part`,
      [from, ROWS_A_PART],
    )
    if (!next?.to) continue
    await tx.execute(fillPart, [from, next.to])
    await writeClientState(tx, filledTo, String(next.to))
    return true
  }
  return false
}

export async function dropSearchIndex(tx: LibraryTransaction): Promise<void> {
  for (const statement of SEARCH_INDEX_DROP_STATEMENTS) await tx.execute(statement)
  for (const { filledTo } of SEARCH_INDEX_FILLINGS) await removeClientState(tx, filledTo)
  await removeClientState(tx, SEARCH_INDEX_KEY)
}

export async function isSearchIndexBuilt(db: LibraryReader): Promise<boolean> {
  return (await readDeviceState(db, SEARCH_INDEX_KEY)) !== null
}
