import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, expect, test } from 'vitest'
import {
  buildNamesIndex,
  buildSearchIndex,
  dropSearchIndex,
  isSearchIndexBuilt,
} from './searchIndex'
import { openTestLibrary, type TestLibrary } from './testLibrary'
import { addRows, thingRow } from './testRows'

const TIME = '2026-01-01T10:00:00.000000Z'
let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
})
afterAll(() => db.close())

async function addNote(id: string, content: string, deletedAt: string | null = null) {
  await db.execute(
    Sql`INSERT INTO items (id, user_id, content, source, client_updated_at, created_at, updated_at, deleted_at)
     VALUES (?, 'me', ?, 'text', ?, ?, ?, ?)`,
    [id, content, TIME, TIME, TIME, deletedAt],
  )
}

async function notesWith(word: string): Promise<string[]> {
  const rows = await db.getAll<{ id: string }>(
    Sql`SELECT id FROM items WHERE rowid IN (SELECT rowid FROM items_fts WHERE items_fts MATCH ?) ORDER BY id`,
    [word],
  )
  return rows.map(({ id }) => id)
}

const words = async () =>
  (await db.getAll<{ term: string }>(Sql`SELECT term FROM items_fts_vocab`)).map(({ term }) => term)

/** FTS5 compares the index with the table and fails if they differ. */
const checkIndex = (table: Sql) =>
  db.execute(Sql`INSERT INTO ${quoteIdent(table)}(${table}, rank) VALUES ('integrity-check', 1)`)

test('the index contains all notes that aren’t deleted, and follows changes', async () => {
  await addNote('soup', 'Tomato soup')
  await addNote('gone', 'Lentil soup', TIME)
  await buildSearchIndex(db, TIME)
  await buildSearchIndex(db, TIME)
  expect(await notesWith('soup')).toEqual(['soup'])
  expect(await words()).toEqual(['soup', 'tomato'])

  await addNote('bread', 'Rye bread')
  await db.execute(
    Sql`UPDATE items SET content = 'Pumpkin soup', status = 'archived' WHERE id = 'soup'`,
  )
  await db.execute(Sql`UPDATE items SET deleted_at = NULL WHERE id = 'gone'`)
  expect(await notesWith('tomato')).toEqual([])
  expect(await notesWith('soup')).toEqual(['gone', 'soup'])

  await db.execute(Sql`UPDATE items SET deleted_at = ? WHERE id = 'soup'`, [TIME])
  await db.execute(Sql`DELETE FROM items WHERE id IN ('soup', 'bread')`)
  expect(await words()).toEqual(['lentil', 'soup'])
  await checkIndex(Sql`items_fts`)

  expect(await isSearchIndexBuilt(db)).toBe(true)
  await db.writeTransaction(dropSearchIndex)
  await db.writeTransaction(dropSearchIndex)
  expect(await isSearchIndexBuilt(db)).toBe(false)
})

test('changes made while the index is being built end up in it', async () => {
  await db.execute(Sql`DELETE FROM items`)
  await db.execute(
    Sql`WITH RECURSIVE numbers(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 4000)
    INSERT INTO items (id, user_id, content, source, client_updated_at, created_at, updated_at)
    SELECT 'n' || n, 'me', 'plain', 'text', ?1, ?1, ?1 FROM numbers`,
    [TIME],
  )
  // As if the library had been closed while the index was being built.
  await buildSearchIndex(db, TIME, AbortSignal.abort())
  expect(await isSearchIndexBuilt(db)).toBe(false)
  let isBuilt = false
  const building = buildSearchIndex(db, TIME).then(() => {
    isBuilt = true
  })
  let changes = 0
  while (!isBuilt) {
    changes++
    // The first and last notes, so that some are already indexed and others aren't.
    const ids = [`n${changes}`, `n${4000 - changes}`]
    await db.execute(Sql`UPDATE items SET content = 'changed' WHERE id IN (?, ?)`, ids)
    await db.execute(Sql`DELETE FROM items WHERE id IN (?, ?)`, [`n${1000 + changes}`, 'new'])
    await addNote('new', 'new')
  }
  await building
  expect(changes).toBeGreaterThan(1)
  await checkIndex(Sql`items_fts`)
  expect(await notesWith('changed')).toHaveLength(2 * changes)
  expect(await notesWith('new')).toEqual(['new'])
  expect(await notesWith('plain')).toHaveLength(4000 - 3 * changes)
})

test('an existing library gets the index of names without a new index of its notes', async () => {
  await buildSearchIndex(db, TIME)
  await addRows(db, things, [
    thingRow({ id: 'film', kind: 'movie_tv', attributes: '{"director":"Wim Wenders"}' }),
    thingRow({ id: 'task', kind: 'task', name: 'Call Wenders' }),
    thingRow({ id: 'broken', kind: 'book', name: 'Wenders', attributes: '{' }),
  ])
  // Like a library from before the index of names, or with other names in it.
  await db.execute(Sql`DELETE FROM client_state WHERE name = 'search_index_names'`)
  await db.execute(Sql`DROP TABLE entities_fts_names`)
  expect(await isSearchIndexBuilt(db)).toBe(false)
  await buildNamesIndex(db)
  expect(await isSearchIndexBuilt(db)).toBe(true)

  const found = async (name: string) => {
    const rows = await db.getAll<{ id: string }>(
      Sql`SELECT id FROM entities WHERE rowid IN (
        SELECT rowid FROM entities_fts_names WHERE entities_fts_names MATCH ?) ORDER BY id`,
      [name],
    )
    return rows.map(({ id }) => id)
  }
  expect(await found('wenders')).toEqual(['broken', 'film'])
  await db.execute(Sql`UPDATE entities SET attributes = '{"cast":["Łukasz"]}' WHERE id = 'film'`)
  await db.execute(Sql`UPDATE entities SET deleted_at = ? WHERE id = 'broken'`, [TIME])
  expect(await found('wenders')).toEqual([])
  expect(await found('lukasz')).toEqual(['film'])
  await db.execute(Sql`DELETE FROM entities`)
  expect(await db.getAll(Sql`SELECT term FROM entities_fts_names_vocab`)).toEqual([])
})

test('finds recordings that have a transcript and aren’t deleted', async () => {
  const countMatches = async () =>
    (await db.getAll(Sql`SELECT rowid FROM recordings_fts WHERE recordings_fts MATCH 'hello'`))
      .length
  await db.execute(
    Sql`INSERT INTO recordings (id, item_id, transcript_text, created_at, updated_at) VALUES ('r', 'n', '  ', ?, ?)`,
    [TIME, TIME],
  )
  const steps = [
    [Sql`transcript_text = 'hello there'`, 1],
    [Sql`transcript_text = 'hello again'`, 1],
    [Sql`deleted_at = '2026'`, 0],
    [Sql`deleted_at = NULL`, 1],
    [Sql`transcript_text = NULL`, 0],
  ] as const
  for (const [change, count] of steps) {
    await db.execute(Sql`UPDATE recordings SET ${change}`)
    expect(await countMatches(), change).toBe(count)
  }
})
