import { Sql } from '@fendles/core/schema/sql'
import {
  SEARCH_INDEX_DROP_STATEMENTS,
  SEARCH_INDEX_FILLINGS,
  SEARCH_INDEX_TABLE_STATEMENTS,
  SEARCH_INDEX_TRIGGER_DROP_STATEMENTS,
  SEARCH_INDEX_TRIGGER_STATEMENTS,
} from '../schema/searchIndexStatements'
import { readClientState, removeClientState, writeClientState } from './clientState'
import type { LibraryDatabase, LibraryReader, LibraryTransaction } from './port'

/** A row with this name in `client_state` means that the search index has been built. */
export const SEARCH_INDEX_KEY = 'search_index'

/** Indexing this many rows takes a fraction of a second, even on a slow phone. */
const ROWS_PER_BATCH = 1000

/**
 * Builds the search index after the first download, which is much faster than updating it during the download. Works in
 * batches, so that other reads and writes don't have to wait for long. If `signal` is aborted, the index stays
 * unfinished and is built from the start next time.
 */
export async function buildSearchIndex(
  db: LibraryDatabase,
  builtAt: string,
  signal?: AbortSignal,
): Promise<void> {
  await db.writeTransaction(async (tx) => {
    await dropSearchIndex(tx)
    for (const statement of SEARCH_INDEX_TABLE_STATEMENTS) await tx.execute(statement)
    for (const { triggers } of SEARCH_INDEX_FILLINGS) {
      for (const statement of triggers) await tx.execute(statement)
    }
  })
  while (await db.writeTransaction(indexNextRows)) {
    if (signal?.aborted) return
  }
  await db.writeTransaction(async (tx) => {
    // Rows that were added since the last batch.
    while (await indexNextRows(tx)) {}
    for (const statement of SEARCH_INDEX_TRIGGER_DROP_STATEMENTS) await tx.execute(statement)
    for (const statement of SEARCH_INDEX_TRIGGER_STATEMENTS) await tx.execute(statement)
    for (const { filledTo } of SEARCH_INDEX_FILLINGS) await removeClientState(tx, filledTo)
    await writeClientState(tx, SEARCH_INDEX_KEY, builtAt)
  })
}

/** False if no rows are left. */
async function indexNextRows(tx: LibraryTransaction): Promise<boolean> {
  for (const { table, fillPart, filledTo } of SEARCH_INDEX_FILLINGS) {
    const from = Number(await readClientState(tx, filledTo))
    const next = await tx.get<{ to: number | null }>(
      Sql`SELECT max(part.id) AS "to" FROM (
        SELECT rowid AS id FROM "${table}" WHERE rowid > ? ORDER BY rowid LIMIT ?) part`,
      [from, ROWS_PER_BATCH],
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
  return (await readClientState(db, SEARCH_INDEX_KEY)) !== null
}
