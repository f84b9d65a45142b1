import { isoNow } from '@fendles/core/dates/rowTime'
import { idFrom, type NoteId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { WriteContractError } from '@fendles/core/schema/writeContractError'
import type { NewOperation } from '@fendles/core/wire/operations'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../database/testLibrary'
import { noteRow } from '../database/testRows'
import { note_text_docs } from '../schema/deviceTables'
import { FIRST_ENTRIES_SQL, readEntry, UPLOAD_QUEUES } from '../schema/uploadQueue'
import { runWrite, type WriteContext, type WriteOptions } from './runWrite'

const NOTE = newId()
let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
})
afterAll(() => db.close())
beforeEach(async () => {
  await db.execute(Sql`DELETE FROM items`)
  for (const table of UPLOAD_QUEUES) await db.execute(Sql`DELETE FROM ${quoteIdent(table)}`)
})

const write = <Result>(work: (context: WriteContext) => Promise<Result>, options?: WriteOptions) =>
  runWrite(db, work, [], options)

const noteOp = (entityId: NoteId): NewOperation => ({
  entity: 'item',
  entityId,
  op: 'upsert',
  payload: { content: 'Soup', source: 'text' },
})

async function queue() {
  const rows = await db.getAll<{ data: string; tx_id: number }>(FIRST_ENTRIES_SQL, [999])
  return rows.map(({ data, tx_id }) => ({ ...readEntry(data), tx_id }))
}

test('a change and its operation enter the upload queue together', async () => {
  const op = await write(async (ctx) => {
    await ctx.insert(notes, noteRow({ id: NOTE, enrichment: { pages: 2 }, due_all_day: true }))
    return ctx.queue(noteOp(NOTE))
  })
  const [mark, queued] = await queue()
  expect(mark).toMatchObject({ mark: { change: 'PUT', table: 'items', id: NOTE } })
  const payload = JSON.stringify(op.payload)
  expect(queued).toEqual({ op: { ...op, payload }, tx_id: mark?.tx_id })
  expect(await db.get(Sql`SELECT enrichment, due_all_day, status FROM items`)).toEqual({
    enrichment: '{"pages":2}',
    due_all_day: 1,
    status: 'open',
  })
})

test('rolls back a write that would never reach the server', async () => {
  await write(async (ctx) => {
    await ctx.insert(notes, noteRow({ id: NOTE }))
    await ctx.queue(noteOp(NOTE))
  })
  const forgetful: [string, (ctx: WriteContext) => Promise<unknown>][] = [
    ['insert', (ctx) => ctx.insert(notes, noteRow({ id: newId() }))],
    ['update', (ctx) => ctx.update(notes, NOTE, { title: 'New' })],
    ['remove', (ctx) => ctx.remove(notes, NOTE)],
    [
      'queued only in `bulk_ops`',
      async (ctx) => {
        await ctx.update(notes, NOTE, { title: 'New' })
        await ctx.bulk(() => ctx.queue(noteOp(NOTE)))
      },
    ],
  ]
  for (const [name, work] of forgetful) {
    await expect(write(work), name).rejects.toThrow(WriteContractError)
  }
  expect(await db.getAll(Sql`SELECT id, title FROM items`)).toEqual([{ id: NOTE, title: null }])
  expect(await queue()).toHaveLength(2)

  const harmless: ((ctx: WriteContext) => Promise<unknown>)[] = [
    (ctx) => ctx.tx.getAll(Sql`SELECT * FROM items`),
    // The note already has these values.
    (ctx) => ctx.update(notes, NOTE, { title: null, content: NOTE }),
    (ctx) => ctx.insert(note_text_docs, { item_id: NOTE, state: new Uint8Array([1]) }),
  ]
  for (const work of harmless) await write(work)
})

test('a bulk write queues operations in `bulk_ops`, without marking rows for upload', async () => {
  const ids = Array.from({ length: 120 }, newId)
  await write(async (ctx) => {
    const statements = vi.spyOn(ctx.tx, 'execute')
    await ctx.bulk(async () => {
      await ctx.bulk(() => ctx.insert(notes, noteRow({ id: NOTE })))
      await ctx.insert(notes, noteRow({ id: newId() }))
      await ctx.queueMany(ids.map(noteOp))
    })
    const inserts = statements.mock.calls.filter(([sql]) => sql.includes('bulk_ops'))
    // The number of operations in each statement. Each operation has nine parameters.
    expect(inserts.map(([, params]) => (params?.length ?? 0) / 9)).toEqual([50, 50, 20])
  })
  expect(await queue()).toEqual([])
  expect(
    await db.get(Sql`SELECT count(*) AS n, count(DISTINCT created_at) AS times FROM bulk_ops`),
  ).toEqual({ n: 120, times: 1 })
  await write((ctx) => ctx.queueMany(ids.map(noteOp)))
  expect(await queue()).toHaveLength(120)
})

test('refuses a row change without an operation, even after a failed bulk write', async () => {
  const forgetful = write(async (ctx) => {
    await ctx.bulk(() => Promise.reject(new Error('no'))).catch(() => {})
    await ctx.insert(notes, noteRow({ id: NOTE }))
  })
  await expect(forgetful).rejects.toThrow('never reach the server')
})

test('bulk operations can be found by the thing, calendar record or connection that they change', async () => {
  const thing = newId()
  const connection = newId()
  await write((ctx) =>
    ctx.bulk(() =>
      ctx.queueMany([
        { entity: 'entity', entityId: thing, op: 'upsert', payload: {} },
        { entity: 'item_entity', entityId: NOTE, op: 'delete', payload: { entityId: thing } },
        { entity: 'synced_record', entityId: NOTE, op: 'upsert', payload: { localId: thing } },
        { entity: 'connection', entityId: connection, op: 'upsert', payload: {} },
        noteOp(NOTE),
      ]),
    ),
  )
  const keys = await db.getAll(Sql`SELECT event_key, row_key FROM bulk_ops ORDER BY op_id`)
  expect(keys.map(Object.values)).toEqual([
    [thing, null],
    [thing, null],
    [thing, `synced_record:${NOTE}`],
    [null, `connection:${connection}`],
    [null, null],
  ])
})

test('upsert keeps columns that aren’t given', async () => {
  const row = { id: NOTE, name: 'Oven', kind: 'product', normalized_name: 'oven' }
  const times = { created_at: isoNow(), updated_at: isoNow() }
  await write((ctx) =>
    ctx.bulk(async () => {
      await ctx.upsert(things, { ...row, ...times, state: 'owned', attributes: '[1, 2]' })
      await ctx.upsert(things, { ...row, ...times, name: 'New oven', state: undefined })
      expect(await ctx.update(things, NOTE, { name: undefined })).toBe(0)
      expect(await ctx.update(things, NOTE, { state_at: null })).toBe(1)
    }),
  )
  expect(await db.get(Sql`SELECT name, state, attributes FROM entities`)).toEqual({
    name: 'New oven',
    state: 'owned',
    attributes: '[1, 2]',
  })
})

test.each<[string, (ctx: WriteContext) => Promise<unknown>, string]>([
  [
    'a column that the table lacks',
    (ctx) => ctx.update(notes, NOTE, JSON.parse('{"a\\"":1}')),
    'Table items has no column a".',
  ],
  [
    'text in a column for bytes',
    (ctx) => ctx.insert(note_text_docs, JSON.parse('{"item_id":"n","state":"text"}')),
    'Column note_text_docs.state holds bytes.',
  ],
  [
    'a number that can’t be read back',
    (ctx) => ctx.update(fendles, NOTE, { sort_order: 2 ** 60 }),
    'Column categories.sort_order holds whole numbers.',
  ],
  [
    'an operation id given by the caller',
    (ctx) => ctx.queue(noteOp(NOTE), { opId: newId() }),
    'Only task actions',
  ],
  [
    'asking for the account while signed out',
    async (ctx) => ctx.userId,
    'needs a signed-in account',
  ],
])('%s is refused', async (_case, work, message) => {
  await expect(write(work)).rejects.toThrow(WriteContractError)
  await expect(write(work)).rejects.toThrow(message)
})

test('unfinished statements of a failed write change nothing', async () => {
  let lateWork: Promise<unknown> | undefined
  const failing = write(async (ctx) => {
    lateWork = ctx.tx
      .getAll(Sql`SELECT 1`)
      .then(() => new Promise((resolve) => setTimeout(resolve, 20)))
      .then(() => ctx.insert(notes, noteRow({ id: NOTE })))
    await Promise.all([lateWork, Promise.reject(new Error('no'))])
  })
  await expect(failing).rejects.toThrow('no')
  await expect(lateWork).rejects.toThrow('transaction is over')
  expect(await db.getAll(Sql`SELECT id FROM items`)).toEqual([])
})

test('an invalid operation rolls back the write', async () => {
  const work = write(async (ctx) => {
    await ctx.insert(notes, noteRow({ id: NOTE }))
    await ctx.queue({ ...noteOp(NOTE), entityId: idFrom('') })
  })
  await expect(work).rejects.toThrow()
  expect(await db.getAll(Sql`SELECT id FROM items`)).toEqual([])
})

test('an undeclared field fails the write, except in release builds', async () => {
  // The compiler only rejects unknown fields in object literals.
  const payload = { content: 'Soup', placeLabel: 'Rome' }
  const saveSoup = (ctx: WriteContext) =>
    ctx.queue({ entity: 'item', entityId: NOTE, op: 'upsert', payload })
  await expect(write(saveSoup)).rejects.toThrow('carry no payload.placeLabel')
  const queued = await write(saveSoup, { dropUnknownFields: true })
  expect(queued.payload).toEqual({ content: 'Soup' })
})
