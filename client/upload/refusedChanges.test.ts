import { idFrom, type NoteId, newId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { PushResult } from '@fendles/core/wire/push'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../database/testLibrary'
import { filingRow, noteRow } from '../database/testRows'
import { startTestSyncServer, type TestSyncServer } from '../database/testSyncServer'
import { MAIN_QUEUE_SQL } from '../schema/uploadQueue'
import { deleteNotes } from '../writes/notes/deleteNotes'
import { runWrite, type Write, type WriteContext } from '../writes/runWrite'
import { createUploader, type Uploader } from './createUploader'
import { dismissRefusals } from './dismissRefusals'
import { REFUSED_NOTES_SQL, removeRefusedNote, sendRefusedNote } from './refusedNotes'

const FENDLE = newId()

let db: TestLibrary
let server: TestSyncServer
let uploader: Uploader
let accepted: OutboxOp[]
let refusal: Omit<PushResult, 'opId'> | null

beforeEach(async () => {
  server = await startTestSyncServer()
  db = await openTestLibrary()
  accepted = []
  refusal = null
  uploader = createUploader({
    db,
    api: {
      async push(ops) {
        if (!refusal) accepted.push(...ops)
        return ops.map(({ opId }) => ({ opId, ...(refusal ?? { result: 'applied' }) }))
      },
    },
    holdRules: [],
    settleSteps: [],
  })
  await db.powersync.connect(server.connector(uploader.uploadMain), {
    retryDelayMs: 20,
    crudUploadThrottleMs: 20,
  })
  await db.powersync.waitForFirstSync()
})

afterEach(async () => {
  await db.close()
  await server.stop()
})

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args)

async function saveNote(ctx: WriteContext, id: NoteId): Promise<void> {
  await ctx.insert(notes, noteRow({ id, content: 'Milk' }))
  const payload = { content: 'Milk', source: 'text' }
  await ctx.queue({ entity: 'item', entityId: id, op: 'upsert', payload })
  await ctx.insert(noteFilings, filingRow(id, FENDLE))
  const filing = { categoryId: FENDLE }
  await ctx.queue({ entity: 'item_category', entityId: id, op: 'upsert', payload: filing })
}

async function editNote(ctx: WriteContext, id: NoteId, content: string): Promise<void> {
  await ctx.update(notes, id, { content })
  const payload = { content, contentBase: 'Milk' }
  await ctx.queue({ entity: 'item', entityId: id, op: 'upsert', payload })
}

/** Adds the columns that `noteRow` leaves out, because the server sends complete rows. */
const sendNote = (row: Parameters<typeof noteRow>[0]) =>
  server.put('items', {
    status: 'open',
    due_all_day: 0,
    classification_status: 'pending',
    classification_is_guess: 0,
    ...noteRow(row),
  })

/** Waits until the device has sent everything and has applied everything from the server. */
async function inStep(): Promise<void> {
  const id = newId()
  await expect.poll(() => db.getAll(Sql`SELECT id FROM ${MAIN_QUEUE_SQL}`)).toEqual([])
  sendNote({ id, deleted_at: '2026' })
  await expect.poll(() => db.get(Sql`SELECT id FROM items WHERE id = ?`, [id])).not.toBeNull()
}

const contents = () =>
  db.getAll(Sql`SELECT i.content, c.category_id AS fendle FROM items i
    LEFT JOIN item_categories c ON c.item_id = i.id WHERE i.deleted_at IS NULL`)

const editInBulk = (ctx: WriteContext, id: string, content: string) =>
  ctx.bulk(() => editNote(ctx, idFrom(id), content))

test.each([
  ['a refused change', editNote],
  ['a refused bulk change', editInBulk],
])('%s is reverted to what the server has, and the reason is kept', async (_, edit) => {
  const id = newId()
  sendNote({ id, content: 'Milk' })
  await inStep()
  refusal = { result: 'error', code: 'not_allowed', message: 'You may only read this note.' }
  await write(edit, id, 'Oat milk')
  await uploader.drainBulk()
  await expect.poll(contents).toEqual([{ content: 'Milk', fendle: null }])
  expect(await db.getAll(Sql`SELECT entity_id, message FROM refused_writes`)).toEqual([
    { entity_id: id, message: 'You may only read this note.' },
  ])
  expect(await db.getAll(REFUSED_NOTES_SQL)).toEqual([])
})

test('a refused new note stays until it can be sent', async () => {
  const id = newId()
  refusal = { result: 'error', code: 'not_valid', message: 'Not now.' }
  await write(saveNote, id)
  await inStep()
  await write(editNote, id, 'Oat milk')
  await inStep()
  const expected = [{ content: 'Oat milk', fendle: FENDLE }]
  expect(await contents()).toEqual(expected)
  const unsent = { id, title: null, content: 'Oat milk', reason: 'Not now.' }
  expect(await db.getAll(REFUSED_NOTES_SQL)).toMatchObject([unsent])

  await write(sendRefusedNote, id)
  await inStep()
  expect(await db.getAll(REFUSED_NOTES_SQL)).toMatchObject([unsent])

  refusal = null
  await write(sendRefusedNote, id)
  await expect
    .poll(() => accepted.map(({ entity }) => entity))
    .toEqual(['item', 'item_category', 'item'])
  sendNote({ id, content: 'Oat milk' })
  server.put('item_categories', filingRow(id, FENDLE))
  await inStep()
  expect(await contents()).toEqual(expected)
  expect(await db.getAll(Sql`SELECT * FROM refused_writes`)).toEqual([])
})

test('a refused new note isn’t sent again after the person has deleted it', async () => {
  const id = newId()
  refusal = { result: 'error', code: 'not_valid' }
  await write(saveNote, id)
  await inStep()
  refusal = null
  await write(deleteNotes, [id])
  await write(sendRefusedNote, id)
  await inStep()
  expect(accepted.filter(({ op }) => op === 'upsert')).toEqual([])
})

test('dismissing refused changes forgets them, except those of new notes', async () => {
  const [first, second, unsent] = [newId(), newId(), newId()]
  refusal = { result: 'error', code: 'not_allowed' }
  for (const id of [first, second]) await write(editInBulk, id, 'Oat milk')
  await uploader.drainBulk()
  await write(saveNote, unsent)
  await inStep()
  const left = () =>
    db.getAll<{ opId: string; noteId: string }>(
      Sql`SELECT op_id AS opId, entity_id AS noteId FROM refused_writes ORDER BY op_id`,
    )
  const opIds = (await left()).map(({ opId }) => opId)
  await write(dismissRefusals, opIds.slice(0, 1))
  expect((await left()).map(({ noteId }) => noteId)).toEqual([second, unsent, unsent])
  await write(dismissRefusals, opIds)
  expect((await left()).map(({ noteId }) => noteId)).toEqual([unsent, unsent])
})

test('the person can remove a new note that the server refused', async () => {
  const id = newId()
  refusal = { result: 'error', code: 'not_valid' }
  await write(saveNote, id)
  await inStep()
  await write(removeRefusedNote, id)
  await inStep()
  expect(await contents()).toEqual([])
  expect(await db.getAll(Sql`SELECT * FROM refused_writes`)).toEqual([])
  expect(accepted).toEqual([])
})

test('removing a refused note also deletes it on the server if it has been sent again in the meantime', async () => {
  const id = newId()
  refusal = { result: 'error', code: 'not_valid' }
  await write(saveNote, id)
  await inStep()
  refusal = null
  await write(sendRefusedNote, id)
  await write(removeRefusedNote, id)
  const deletion = expect.objectContaining({ entityId: id, op: 'delete' })
  await expect.poll(() => accepted).toContainEqual(deletion)
})
