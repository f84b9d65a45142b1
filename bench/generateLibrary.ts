import { mkdir, rename, rm, stat } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { joinSql, quoteIdent, Sql } from '@fendles/core/schema/sql'
import { batchesOf } from '@fendles/core/values/batchesOf'
import type { LibraryTransaction } from '../client/database/port'
import { prepareDatabase } from '../client/database/prepareDatabase'
import { buildSearchIndex } from '../client/database/searchIndex'
import { openLibraryFile, TEST_USER } from '../client/database/testLibrary'
import { countNotesOnFendles } from '../client/library/countNotesOnFendles'
import { databaseFileName, schemaFingerprint } from '../client/schema/libraryFile'
import { isoNow } from '../core/dates/rowTime'
import { pairId } from '../core/schema/pairId'
import type { SqlValue } from '../core/schema/storedValues'

/**
 * How much each library contains, as fractions of the numbers in `FULL`: `fendles` for fendles,
 * `others` for notes, tasks and events. With `saved`, it also has the books and files in `SAVED`.
 */
const SHARES = {
  full: { fendles: 1, others: 1, saved: false },
  tenth: { fendles: 0.1, others: 0.1, saved: false },
  'few-notes': { fendles: 1, others: 0.1, saved: false },
  'many-saved': { fendles: 0.1, others: 0.1, saved: true },
}

export type LibrarySize = keyof typeof SHARES

const FULL = { notes: 50_000, tasks: 20_000, events: 5000, repeating: 500, fendles: 2000 }
const SAVED = { books: 5000, files: 20_000 }
const HOUR_MS = 60 * 60 * 1000
const DAY_MS = 24 * HOUR_MS
const ROWS_PER_STATEMENT = 2000

/** The current time in these libraries. Fixed, so that every run measures the same rows. */
export const LIBRARY_NOW = Date.UTC(2026, 5, 15, 12)

export const LIBRARY_FILE = databaseFileName(TEST_USER)

const WORDS =
  'tomato soup train ticket garden window paint morning coffee book chapter river walk meeting budget recipe bread flour idea letter doctor invoice museum bicycle repair winter coat lamp kitchen shelf music concert friend birthday gift camera battery map island ferry photo story plan sketch wood glue summer'.split(
    ' ',
  )

/** The folder of a large library, which is generated on first use and kept in the system's temporary folder. */
export async function generatedLibrary(size: LibrarySize): Promise<string> {
  const folder = join(tmpdir(), `fendles-bench-${size}-${schemaFingerprint()}`)
  if (await stat(folder).catch(() => null)) return folder
  const unfinished = `${folder}-${process.pid}`
  await mkdir(unfinished)
  try {
    await fillLibrary(unfinished, SHARES[size])
    await rename(unfinished, folder)
  } finally {
    await rm(unfinished, { recursive: true, force: true })
  }
  return folder
}

async function fillLibrary(folder: string, shares: Shares): Promise<void> {
  const db = openLibraryFile(folder, LIBRARY_FILE)
  await prepareDatabase(db)
  await db.writeTransaction(async (tx) => {
    // Insert the rows like downloaded ones, so that they aren't marked for upload.
    await tx.execute(Sql`INSERT INTO client_state (name, value) VALUES ('bulk_write', '1')`)
    for (const [table, rows] of libraryRows(shares)) {
      await insertRows(tx, table, rows)
    }
    await tx.execute(Sql`DELETE FROM client_state WHERE name = 'bulk_write'`)
    await countNotesOnFendles(tx)
  })
  await buildSearchIndex(db, isoNow(new Date(LIBRARY_NOW)))
  // SQLite can't do this inside a transaction.
  await db.powersync.execute('PRAGMA wal_checkpoint(TRUNCATE)')
  await db.close()
}

type Row = Record<string, SqlValue>

type Shares = (typeof SHARES)[LibrarySize]

/** Inserts rows that all have the same columns, in the same order. */
export async function insertRows(
  tx: LibraryTransaction,
  table: string,
  rows: Row[],
): Promise<void> {
  const columns = Object.keys(rows[0] ?? {})
  const values = joinSql(columns.map((_, index) => Sql`value ->> ${index}`))
  for (const batch of batchesOf(rows, ROWS_PER_STATEMENT)) {
    await tx.execute(
      Sql`INSERT INTO ${quoteIdent(table)} (${joinSql(columns.map(quoteIdent))})
       SELECT ${values} FROM json_each(?)`,
      [JSON.stringify(batch.map((row) => Object.values(row)))],
    )
  }
}

function* libraryRows({
  fendles: fendleShare,
  others: share,
  saved,
}: Shares): Generator<[table: string, rows: Row[]]> {
  const chance = seededChance()
  const below = (limit: number) => Math.floor(chance() * limit)
  const words = (count: number) =>
    Array.from({ length: count }, () => WORDS[below(WORDS.length)]).join(' ')
  const at = (time: number) => isoNow(new Date(time))
  const past = () => LIBRARY_NOW - below(3 * 365) * DAY_MS - below(DAY_MS)
  const times = () => {
    const created = past()
    return { created_at: at(created), updated_at: at(created + below(30) * DAY_MS) }
  }
  const rows = (count: number, make: (n: number) => Row) =>
    Array.from({ length: count * share }, (_, n) => make(n))
  const fendleCount = FULL.fendles * fendleShare

  // The first 40 fendles are top-level. Each of the others is nested in an earlier one.
  const fendle = (n: number) => ({
    id: `fendle-${n}`,
    user_id: TEST_USER,
    name: n === 0 ? 'Inbox' : words(2),
    parent_id: n < 40 ? null : `fendle-${below(n)}`,
    sort_order: n,
    ...times(),
  })
  yield ['categories', Array.from({ length: fendleCount }, (_, n) => fendle(n))]

  const note = (n: number) => ({
    id: `note-${n}`,
    user_id: TEST_USER,
    title: n % 3 === 0 ? words(4) : null,
    content: Array.from({ length: 1 + below(6) }, () => words(5 + below(60))).join('\n\n'),
    source: 'text',
    status: n % 20 === 0 ? 'archived' : 'open',
    classification_status: 'classified',
    source_url: n % 10 === 0 ? `https://example.org/${n}` : null,
    pinned_at: n % 1000 === 0 ? at(past()) : null,
    client_updated_at: at(past()),
    ...times(),
  })
  yield ['items', rows(FULL.notes, note)]

  const filing = (n: number) => {
    const [item_id, category_id] = [`note-${n}`, `fendle-${below(fendleCount)}`]
    return { id: pairId(item_id, category_id), item_id, category_id, ...times() }
  }
  yield ['item_categories', rows(FULL.notes, filing)]

  // Every fifth task is a checklist line. Its parent is four tasks earlier.
  const isDone = (n: number) => Math.floor(n / 5) % 10 < 7
  const task = (n: number) => ({
    ...thing(`task-${n}`, 'task', words(5)),
    state: isDone(n) ? 'done' : 'open',
    state_at: isDone(n) ? at(past()) : null,
    due_on: n % 2 === 0 ? at(LIBRARY_NOW + (below(400) - 300) * DAY_MS).slice(0, 10) : null,
    due_time: n % 8 === 0 ? '09:30' : null,
    origin: 'person',
    parent_entity_id: n % 5 === 4 ? `task-${n - 4}` : null,
    ...times(),
  })
  yield ['entities', rows(FULL.tasks, task)]

  const event = (n: number) => {
    const start = LIBRARY_NOW + (below(1500) - 1000) * DAY_MS + below(24) * HOUR_MS
    return {
      ...thing(`event-${n}`, 'event', words(3)),
      starts_at: at(start),
      ends_at: at(start + HOUR_MS),
      timezone: 'Europe/Berlin',
      repeat_rule: n < FULL.repeating * share ? `FREQ=WEEKLY;INTERVAL=${1 + (n % 4)}` : null,
      ...times(),
    }
  }
  yield ['entities', rows(FULL.events, event)]

  const link = (kind: string) => (n: number) => {
    const [item_id, entity_id] = [`note-${below(FULL.notes * share)}`, `${kind}-${n}`]
    return { id: pairId(item_id, entity_id), item_id, entity_id, ...times() }
  }
  yield ['item_entities', rows(FULL.tasks, link('task'))]
  yield ['item_entities', rows(FULL.events, link('event'))]
  if (!saved) return

  const book = (n: number) => ({
    ...thing(`book-${n}`, 'book', words(4)),
    state: n % 3 === 0 ? 'read' : null,
    // A picture on the app's own server. The addresses differ, so that the browser downloads it for each book.
    attributes: JSON.stringify({
      kind: 'book',
      authors: [words(2)],
      pageCount: 100 + below(500),
      description: words(80),
      coverUrl: `/favicon.ico?${n}`,
    }),
    ...times(),
  })
  yield ['entities', Array.from({ length: SAVED.books }, (_, n) => book(n))]
  yield ['item_entities', Array.from({ length: SAVED.books }, (_, n) => link('book')(n))]

  const file = (n: number) => ({
    id: `file-${n}`,
    item_id: `note-${below(FULL.notes * share)}`,
    filename: `${words(2)}.pdf`,
    mime: 'application/pdf',
    byte_size: below(9_000_000),
    created_at: at(past()),
  })
  yield ['attachments', Array.from({ length: SAVED.files }, (_, n) => file(n))]
}

function thing(id: string, kind: string, name: string): Row {
  return { id, kind, name, normalized_name: name, created_by: 'user' }
}

/** Random numbers between 0 and 1, the same in every run. */
function seededChance(): () => number {
  let state = 42
  return () => {
    state = (state * 48_271) % 2_147_483_647
    return state / 2_147_483_647
  }
}
