import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { MAIN_QUEUE_SQL } from '../schema/uploadQueue'
import { runWrite } from '../writes/runWrite'
import { createCompleteness } from './completeness'
import { LiveQuery } from './liveQuery'
import { createResultCache } from './resultCache'
import { openTestLibrary, type TestLibrary } from './testLibrary'
import { noteRow } from './testRows'
import { startTestSyncServer, type TestSyncServer } from './testSyncServer'
import { waitForQueue } from './waitForQueue'

const TIME = '2026-01-01T10:00:00.000000Z'
const times = { created_at: TIME, updated_at: TIME }
const note = {
  id: 'n1',
  user_id: 'me',
  content: 'Tomato soup',
  source: 'text',
  status: 'open',
  due_all_day: 0,
  classification_status: 'classified',
  classification_is_guess: 1,
  client_updated_at: TIME,
  unknown_column: 'dropped',
  ...times,
}

let db: TestLibrary
let server: TestSyncServer

beforeEach(async () => {
  server = await startTestSyncServer()
  db = await openTestLibrary()
})

afterEach(async () => {
  await db.close()
  await server.stop()
})

const uploadQueue = () => db.getAll(Sql`SELECT id FROM ${MAIN_QUEUE_SQL}`)

test('downloaded rows are written to their tables and not queued for upload', async () => {
  server.put('items', note)
  server.put('item_categories', { id: 'n1/f1', item_id: 'n1', category_id: 'f1', ...times })
  const completeness = createCompleteness(db)
  const notes = new LiveQuery({
    db,
    completeness,
    cache: createResultCache(),
    sql: Sql`SELECT content, title, classification_is_guess FROM items`,
    throttleMs: 200,
  })
  let lookedEmpty = false
  notes.subscribe(() => {
    const { complete, rows } = notes.getSnapshot()
    lookedEmpty ||= complete && rows.length === 0
  })
  await expect.poll(notes.getSnapshot).toMatchObject({ state: 'ready', rows: [], complete: false })

  await db.powersync.connect(server.connector())
  await db.powersync.waitForFirstSync()
  await expect.poll(notes.getSnapshot).toMatchObject({
    rows: [{ content: 'Tomato soup', title: null, classification_is_guess: 1 }],
    complete: true,
  })
  expect(lookedEmpty).toBe(false)
  expect(await db.getAll(Sql`SELECT id FROM item_categories`)).toEqual([{ id: 'n1/f1' }])

  server.put('items', { ...note, content: 'Tomato soup with rice' })
  server.remove('item_categories', 'n1/f1')
  await expect
    .poll(notes.getSnapshot)
    .toMatchObject({ rows: [{ content: 'Tomato soup with rice' }] })
  await expect.poll(() => db.getAll(Sql`SELECT id FROM item_categories`)).toEqual([])
  expect(await uploadQueue()).toEqual([])
})

test('a local change is uploaded once, and then the server’s version wins', async () => {
  const id = newId()
  const uploaded: string[] = []
  const connector = server.connector(async (engine) => {
    const transaction = await engine.getNextCrudTransaction()
    if (!transaction) return
    uploaded.push(...transaction.crud.map(({ table }) => table))
    server.put('items', { ...note, id, content: 'Soup, as the server keeps it' })
    await transaction.complete()
  })
  await runWrite(
    db,
    async (ctx) => {
      await ctx.insert(notes, noteRow({ id, content: 'Soup' }))
      await ctx.queue({ entity: 'item', entityId: id, op: 'upsert', payload: { content: 'Soup' } })
    },
    [],
  )
  await db.powersync.connect(connector)
  await waitForQueue(db)
  expect(uploaded).toEqual(['items', 'client_ops'])
  await expect
    .poll(() => db.getAll(Sql`SELECT content FROM items`))
    .toEqual([{ content: 'Soup, as the server keeps it' }])
  expect(await uploadQueue()).toEqual([])
  expect(await db.getAll(Sql`SELECT row_id FROM ps_updated_rows`)).toEqual([])
})

test('doesn’t replace a note’s text until the server has everything typed on this device', async () => {
  server.put('items', note)
  await db.powersync.connect(server.connector())
  await db.powersync.waitForFirstSync()
  await db.execute(Sql`INSERT INTO note_text_updates VALUES ('u', 'n1', x'00', NULL, ?)`, [TIME])
  server.put('items', { ...note, content: 'Older soup', title: 'Older', source: 'voice' })
  const readNote = () => db.get(Sql`SELECT title, content, source FROM items`)
  await expect.poll(readNote).toEqual({ title: null, content: 'Tomato soup', source: 'voice' })
  await db.execute(Sql`DELETE FROM note_text_updates`)
  server.put('items', { ...note, content: 'Newer soup', title: 'Newer' })
  await expect.poll(readNote).toEqual({ title: 'Newer', content: 'Newer soup', source: 'text' })
})

test('a row marked for refetching gets the server’s copy again', async () => {
  server.put('items', note)
  await db.powersync.connect(server.connector())
  await db.powersync.waitForFirstSync()
  await db.writeTransaction(async (tx) => {
    // While this flag is set, changes aren't marked for upload.
    await tx.execute(Sql`INSERT INTO client_state (name, value) VALUES ('bulk_write', '1')`)
    await tx.execute(Sql`UPDATE items SET content = 'refused words'`)
    await tx.execute(Sql`DELETE FROM client_state WHERE name = 'bulk_write'`)
    await tx.execute(Sql`INSERT INTO ps_updated_rows (row_type, row_id) VALUES ('items', 'n1')`)
  })
  server.put('categories', { id: 'f1', user_id: 'me', name: 'Soups', sort_order: 0, ...times })
  await expect
    .poll(() => db.get(Sql`SELECT content FROM items`))
    .toEqual({ content: 'Tomato soup' })
})
