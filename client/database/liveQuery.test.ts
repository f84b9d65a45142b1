import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { alwaysComplete, type Completeness } from './completeness'
import { LiveQuery } from './liveQuery'
import { createResultCache, type ResultCache } from './resultCache'
import { openTestLibrary, type TestLibrary } from './testLibrary'

const SQL = "SELECT name, value FROM client_state WHERE name LIKE 'pref%' ORDER BY name"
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
  await db.execute("DELETE FROM client_state WHERE name LIKE 'pref%'")
})

const save = (name: string, value: string) =>
  db.execute('INSERT OR REPLACE INTO client_state (name, value) VALUES (?, ?)', [name, value])

const liveQuery = (
  options: { sql?: string; completeness?: Completeness; throttleMs?: number } = {},
) => new LiveQuery({ db, cache, sql: SQL, completeness: alwaysComplete, ...options })

test('a live read follows its tables and calls only for real changes', async () => {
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

test('a screen that opens again starts with the rows of before', async () => {
  await save('pref_theme', 'dark')
  const first = liveQuery()
  const stop = first.subscribe(() => {})
  await expect.poll(() => first.getSnapshot().state).toBe('ready')
  stop()
  for (const query of [first, liveQuery()]) {
    expect(query.getSnapshot()).toMatchObject({ rows: [{ value: 'dark' }], stale: true })
  }
})

test('a live read that nobody watches keeps no rows of its own', async () => {
  await save('pref_theme', 'dark')
  const query = liveQuery()
  const stop = query.subscribe(() => {})
  await expect.poll(() => query.getSnapshot().rows).toHaveLength(1)
  stop()
  cache.clear()
  expect(query.getSnapshot()).toMatchObject({ state: 'loading', rows: [] })
})

test('rows become trusted once the gate opens', async () => {
  let isOpen = false
  let announce = () => {}
  const completeness: Completeness = {
    isComplete: (tables) => isOpen && tables.includes('client_state'),
    subscribe(listener) {
      announce = listener
      return () => {}
    },
  }
  const query = liveQuery({ completeness })
  stops.push(query.subscribe(() => {}))
  await expect.poll(query.getSnapshot).toMatchObject({ state: 'ready', complete: false })
  isOpen = true
  announce()
  expect(query.getSnapshot().complete).toBe(true)
})

test('a read that fails says so', async () => {
  const query = liveQuery({ sql: 'SELECT x FROM nowhere' })
  stops.push(query.subscribe(() => {}))
  await expect.poll(() => query.getSnapshot().state).toBe('error')
  expect(query.getSnapshot().error?.message).toContain('no such table')
})

test('reads keep their distance, and the last change is never missed', async () => {
  const reads: number[] = []
  const getAll = db.getAll
  vi.spyOn(db, 'getAll').mockImplementation((sql, params) => {
    reads.push(performance.now())
    return getAll(sql, params)
  })
  const query = liveQuery({ throttleMs: 50 })
  stops.push(query.subscribe(() => {}))
  for (let n = 0; n <= 20; n++) await save('pref_count', String(n))
  await expect.poll(() => query.getSnapshot().rows).toEqual([{ name: 'pref_count', value: '20' }])
  const gaps = reads.slice(1).map((time, index) => time - (reads[index] ?? 0))
  expect(Math.min(...gaps)).toBeGreaterThan(45)
})
