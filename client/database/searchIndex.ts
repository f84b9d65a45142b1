import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import { joinSql, Sql } from '@fendles/core/schema/sql'
import { NAMES_INDEX_DROP_STATEMENTS, NAMES_INDEX_STATEMENTS } from '../schema/namesIndexStatements'
import {
  SEARCH_INDEX_DROP_STATEMENTS,
  SEARCH_INDEX_FILLINGS,
  SEARCH_INDEX_MERGE_STATEMENTS,
  SEARCH_INDEX_TABLE_STATEMENTS,
  SEARCH_INDEX_TRIGGER_DROP_STATEMENTS,
  SEARCH_INDEX_TRIGGER_STATEMENTS,
} from '../schema/searchIndexStatements'
import { readLibraryFact, writeLibraryFact } from './libraryFactTable'
import type { LibraryDatabase, LibraryReader, LibraryTransaction } from './port'

/**
 * If this library fact exists, the search index has been built. Its value is the time when the index was last free of
 * deleted words.
 */
export const SEARCH_INDEX_KEY = 'search_index'
/** The library fact with the statements that built the index of names. */
const NAMES_INDEX_KEY = 'search_index_names'
const NAMES_INDEX_DEFINITION = joinSql(NAMES_INDEX_STATEMENTS, ' ')

/** Indexing this many rows takes a fraction of a second, even on a slow phone. */
const ROWS_PER_BATCH = 1000
/** How many database pages SQLite rewrites per batch while it removes deleted words. */
const PAGES_PER_BATCH = 50
/**
 * While removing deleted words, pause for this many times as long as each batch took, so that the
 * app can use the database.
 */
const REST_FACTOR = 3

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
  await buildNamesIndex(db)
  await db.writeTransaction(async (tx) => {
    await dropNotesIndex(tx)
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
    for (const { filledTo } of SEARCH_INDEX_FILLINGS) await writeLibraryFact(tx, filledTo, null)
    await writeLibraryFact(tx, SEARCH_INDEX_KEY, builtAt)
  })
}

/**
 * Builds the index of names if it is missing, or if an earlier build of the app indexed other names. Takes a fraction of
 * a second with thousands of things, because names are short.
 */
export async function buildNamesIndex(db: LibraryDatabase): Promise<void> {
  if ((await readLibraryFact(db, NAMES_INDEX_KEY)) === NAMES_INDEX_DEFINITION) return
  await db.writeTransaction(async (tx) => {
    for (const statement of [...NAMES_INDEX_DROP_STATEMENTS, ...NAMES_INDEX_STATEMENTS]) {
      await tx.execute(statement)
    }
    await writeLibraryFact(tx, NAMES_INDEX_KEY, NAMES_INDEX_DEFINITION)
  })
}

/** False if no rows are left. */
async function indexNextRows(tx: LibraryTransaction): Promise<boolean> {
  for (const { table, fillPart, filledTo } of SEARCH_INDEX_FILLINGS) {
    const from = Number(await readLibraryFact(tx, filledTo))
    const next = await tx.get<{ to: number | null }>(
      Sql`SELECT max(part.id) AS "to" FROM (
        SELECT rowid AS id FROM "${table}" WHERE rowid > ? ORDER BY rowid LIMIT ?) part`,
      [from, ROWS_PER_BATCH],
    )
    if (!next?.to) continue
    await tx.execute(fillPart, [from, next.to])
    await writeLibraryFact(tx, filledTo, String(next.to))
    return true
  }
  return false
}

/**
 * Removes deleted words from the index, where they could otherwise still be read. This rewrites the whole index in
 * batches, so it does nothing if the last time was less than a day ago. FTS5 could remove words immediately
 * (`secure-delete`), but then saving a long note while someone types takes ten times as long.
 */
export async function forgetDeletedWords(db: LibraryDatabase, signal?: AbortSignal): Promise<void> {
  const forgottenAt = await readLibraryFact(db, SEARCH_INDEX_KEY)
  if (forgottenAt === null || forgottenAt > isoNow(new Date(Date.now() - DAY_MS))) return
  for (const merge of SEARCH_INDEX_MERGE_STATEMENTS) {
    let pages = -PAGES_PER_BATCH
    let startedAt = performance.now()
    while (await db.writeTransaction((tx) => hasMerged(tx, merge, pages))) {
      const restMs = REST_FACTOR * (performance.now() - startedAt)
      await new Promise((resolve) => setTimeout(resolve, restMs))
      if (signal?.aborted) return
      pages = PAGES_PER_BATCH
      startedAt = performance.now()
    }
  }
  await writeLibraryFact(db, SEARCH_INDEX_KEY, isoNow())
  // Also removes deleted texts from SQLite's write-ahead log. Not possible inside a transaction.
  await db.powersync.execute('PRAGMA wal_checkpoint(TRUNCATE)')
}

/** False if there was nothing left to merge. */
async function hasMerged(tx: LibraryTransaction, merge: Sql, pages: number): Promise<boolean> {
  const countChanges = () => tx.get<{ count: number }>(Sql`SELECT total_changes() AS count`)
  const before = await countChanges()
  await tx.execute(merge, [pages])
  const after = await countChanges()
  // The statement itself counts as one change.
  return Number(after?.count) - Number(before?.count) > 1
}

export async function dropSearchIndex(tx: LibraryTransaction): Promise<void> {
  await dropNotesIndex(tx)
  for (const statement of NAMES_INDEX_DROP_STATEMENTS) await tx.execute(statement)
  await writeLibraryFact(tx, NAMES_INDEX_KEY, null)
}

async function dropNotesIndex(tx: LibraryTransaction): Promise<void> {
  for (const statement of SEARCH_INDEX_DROP_STATEMENTS) await tx.execute(statement)
  for (const { filledTo } of SEARCH_INDEX_FILLINGS) await writeLibraryFact(tx, filledTo, null)
  await writeLibraryFact(tx, SEARCH_INDEX_KEY, null)
}

export async function isSearchIndexBuilt(db: LibraryReader): Promise<boolean> {
  const built = await db.getAll(Sql`SELECT 1 FROM client_state WHERE name IN (?, ?)`, [
    SEARCH_INDEX_KEY,
    NAMES_INDEX_KEY,
  ])
  return built.length === 2
}
