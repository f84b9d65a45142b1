import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { alwaysComplete, type Completeness } from './completeness'
import { LiveQuery } from './liveQuery'
import { createResultCache, type ResultCache } from './resultCache'
import { buildSearchIndex } from './searchIndex'
import { openTestLibrary, type TestLibrary } from './testLibrary'
import { addRows, noteRow } from './testRows'

const SQL = Sql`SELECT name, value FROM client_state WHERE name LIKE 'pref%' ORDER BY name`
let db: TestLibrary
let cache: ResultCache
const stops: (() => void)[] = []

beforeAll(async () => {
  db = await openTestLibrary()
})
afterAll(() => db.close())
afterEach(() => {
  for (const stop of stops.splice(0)) stop()
})
beforeEach(async () => {
  cache = createResultCache()
  await db.execute(Sql`DELETE FROM client_state WHERE name LIKE 'pref%'`)
})

const save = (name: string, value: string) =>
  db.execute(Sql`INSERT OR REPLACE INTO client_state (name, value) VALUES (?, ?)`, [name, value])

const liveQuery = (options: { sql?: Sql; completeness?: Completeness; throttleMs?: number } = {}) =>
  new LiveQuery({ db, cache, sql: SQL, completeness: alwaysComplete, ...options })

test('a live read follows its tables and notifies only about real changes', async () => {
  const query = liveQuery()
  const listener = vi.fn()
  expect(query.getSnapshot()).toMatchObject({ state: 'loading', complete: false })
  const stop = query.subscribe(listener)
  await expect.poll(query.getSnapshot).toMatchObject({ state: 'ready', rows: [], complete: true })

  await save('pref_theme', 'dark')
  await expect.poll(() => query.getSnapshot().rows).toEqual([{ name: 'pref_theme', value: 'dark' }])

  const before = query.getSnapshot()
  const calls = listener.mock.calls.length
  await save('other', '1')
  await save('pref_theme', 'dark')
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(query.getSnapshot()).toBe(before)
  expect(listener).toHaveBeenCalledTimes(calls)

  stop()
  await save('pref_theme', 'light')
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect(listener).toHaveBeenCalledTimes(calls)

  stops.push(query.subscribe(listener))
  expect(query.getSnapshot()).toMatchObject({ rows: before.rows, stale: true })
  await expect.poll(query.getSnapshot).toMatchObject({ rows: [{ value: 'light' }], stale: false })
})

test('a screen that opens again starts with the rows from last time', async () => {
  await save('pref_theme', 'dark')
  const first = liveQuery()
  const stop = first.subscribe(() => {})
  await expect.poll(() => first.getSnapshot().state).toBe('ready')
  stop()
  for (const query of [first, liveQuery()]) {
    expect(query.getSnapshot()).toMatchObject({ rows: [{ value: 'dark' }], stale: true })
  }
})

test('a live read without listeners keeps no rows outside the cache', async () => {
  await save('pref_theme', 'dark')
  const query = liveQuery()
  const stop = query.subscribe(() => {})
  await expect.poll(() => query.getSnapshot().rows).toHaveLength(1)
  stop()
  cache.clear()
  expect(query.getSnapshot()).toMatchObject({ state: 'loading', rows: [] })
})

test('a result is complete only if it was read after the download', async () => {
  let hasDownloaded = false
  let announce = () => {}
  const completeness: Completeness = {
    isComplete: (tables) => hasDownloaded && tables.includes('client_state'),
    subscribe(listener) {
      announce = listener
      return () => {}
    },
  }
  const query = liveQuery({ completeness, throttleMs: 50 })
  const notified: [rows: number, complete: boolean][] = []
  const record = () =>
    notified.push([query.getSnapshot().rows.length, query.getSnapshot().complete])
  // The download ends during the first read, which may have missed rows.
  const firstRead = vi.spyOn(db, 'getAll').mockImplementationOnce(async () => {
    hasDownloaded = true
    return []
  })
  const stop = query.subscribe(record)
  await expect.poll(query.getSnapshot).toMatchObject({ state: 'ready', complete: false })
  firstRead.mockRestore()
  await save('pref_theme', 'dark')
  announce()
  await expect.poll(() => query.getSnapshot().complete).toBe(true)
  expect(notified).toEqual([
    [0, false],
    [1, true],
  ])
  stop()
  expect(query.getSnapshot()).toMatchObject({ stale: true, complete: true })
})

test.each([
  [
    'notes that match a word',
    Sql`SELECT rowid FROM items_fts WHERE items_fts MATCH 'soup'`,
    [{ rowid: 1 }],
  ],
  [
    'the number of notes with each word',
    Sql`SELECT doc AS notes FROM items_fts_vocab`,
    [{ notes: 1 }],
  ],
])('a live read of %s follows the search index', async (_what, sql, rows) => {
  await buildSearchIndex(db, '1')
  const query = liveQuery({ sql })
  stops.push(query.subscribe(() => {}))
  await expect.poll(query.getSnapshot).toMatchObject({ state: 'ready', rows: [] })
  await addRows(db, notes, [noteRow({ id: newId(), content: 'Soup' })])
  await expect.poll(() => query.getSnapshot().rows).toEqual(rows)
  await db.execute(Sql`DELETE FROM items`)
  await expect.poll(() => query.getSnapshot().rows).toEqual([])
})

test('a live read notices when a local table is emptied', async () => {
  const query = liveQuery({ sql: Sql`SELECT op_id FROM upload_attempts` })
  stops.push(query.subscribe(() => {}))
  await db.execute(Sql`INSERT INTO upload_attempts (op_id) VALUES ('a')`)
  await expect.poll(() => query.getSnapshot().rows).toHaveLength(1)
  await db.execute(Sql`DELETE FROM upload_attempts`)
  await expect.poll(() => query.getSnapshot().rows).toEqual([])
})

test('a failed read reports its error', async () => {
  const query = liveQuery({ sql: Sql`SELECT x FROM nowhere` })
  stops.push(query.subscribe(() => {}))
  await expect.poll(() => query.getSnapshot().state).toBe('error')
  expect(query.getSnapshot().error?.message).toContain('no such table')
})

test('retrying after a failure updates all listeners', async () => {
  const query = liveQuery()
  const listeners = [vi.fn(), vi.fn()]
  const reading = vi.spyOn(db, 'getAll').mockRejectedValue(new Error('disk'))
  for (const listener of listeners) stops.push(query.subscribe(listener))
  await expect.poll(() => query.getSnapshot().state).toBe('error')
  reading.mockRestore()
  for (const listener of listeners) listener.mockClear()
  query.readAgain()
  expect(query.getSnapshot().state).toBe('loading')
  await expect.poll(query.getSnapshot).toMatchObject({ state: 'ready', error: null })
  for (const listener of listeners) expect(listener).toHaveBeenCalledTimes(2)
})

test('throttled reads leave a pause in between and never miss the last change', async () => {
  const reads: number[] = []
  const getAll = db.getAll
  const reading = vi.spyOn(db, 'getAll').mockImplementation((sql, params) => {
    reads.push(performance.now())
    return getAll(sql, params)
  })
  const query = liveQuery({ throttleMs: 50 })
  stops.push(query.subscribe(() => {}))
  for (let n = 0; n <= 20; n++) await save('pref_count', String(n))
  await expect.poll(() => query.getSnapshot().rows).toEqual([{ name: 'pref_count', value: '20' }])
  const gaps = reads.slice(1).map((time, index) => time - (reads[index] ?? 0))
  expect(Math.min(...gaps)).toBeGreaterThan(45)

  // The first read after a quiet period also waits, so that other reads go first.
  await new Promise((resolve) => setTimeout(resolve, 100))
  await Promise.all(reading.mock.results.map(({ value }) => value))
  const savedAt = performance.now()
  await save('pref_count', 'last')
  await expect.poll(() => query.getSnapshot().rows).toEqual([{ name: 'pref_count', value: 'last' }])
  expect((reads.at(-1) ?? 0) - savedAt).toBeGreaterThan(45)
})
