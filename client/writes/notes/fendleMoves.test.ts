import { type FendleId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { PushResult } from '@fendles/core/wire/push'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, fendleRow } from '../../database/testRows'
import { openTestClient } from '../../library/testClient'
import { readNoteFendleMoveStatus } from '../../reads/fendles/fendleMoves'
import { MAIN_QUEUE_SQL } from '../../schema/uploadQueue'
import { createUploader, UploadRetryLater } from '../../upload/createUploader'
import { sendRefusedNote } from '../../upload/refusedNotes'
import { runWrite, type Write } from '../runWrite'
import { deleteNotes } from './deleteNotes'
import { settleFendleMove } from './fendleMoveUpload'
import { makeNote } from './makeNote'
import { fendlesOfNote } from './noteFilings'
import { setNoteFendles } from './setNoteFendles'
import { markFendleMoveSeen, undoFendleChanges, undoFendleMove } from './undoFendleMove'
import { updateQueuedMoves } from './updateQueuedMoves'

type Answer = Omit<PushResult, 'opId'>

const [note, whole, home, garden, trips] = [newId(), newId(), newId(), newId(), newId()]
const APPLIED: Answer = { result: 'applied', membershipRevision: 5 }

let db: TestLibrary

beforeEach(async () => {
  db = await openTestLibrary()
  await write(makeNote, { id: note, content: 'Milk', fendles: [home] })
  await db.execute(Sql`UPDATE item_categories SET assigned_by = 'llm'`)
  await db.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })

const move = async (...fendles: FendleId[]) => {
  const change = await write(setNoteFendles, { noteId: note, fendles })
  if (!change) throw new Error('Nothing moved.')
  return change
}

async function send(...answers: (Answer | (() => Promise<Answer>))[]): Promise<OutboxOp[]> {
  const sent: OutboxOp[] = []
  const uploader = createUploader({
    db,
    holdRules: [],
    settleSteps: [updateQueuedMoves, settleFendleMove],
    api: {
      async push(ops) {
        sent.push(...ops)
        const next = answers.shift() ?? APPLIED
        const answer = typeof next === 'function' ? await next() : next
        return ops.map(({ opId }) => ({ opId, ...answer }))
      },
    },
  })
  await uploader.uploadMain().catch((error) => {
    if (!(error instanceof UploadRetryLater)) throw error
  })
  return sent
}

const status = () => readNoteFendleMoveStatus(db, note)
const filings = () =>
  db.getAll(Sql`SELECT category_id, assigned_by FROM item_categories WHERE deleted_at IS NULL`)
const classification = async () =>
  (await db.get<{ status: string }>(Sql`SELECT classification_status AS status FROM items`))?.status

test('a move contains the note’s old fendles and the server’s latest revision', async () => {
  expect(await write(setNoteFendles, { noteId: note, fendles: [home, home] })).toBeNull()
  await move(home, garden)
  const [first] = await send({ result: 'applied', membershipRevision: 6 })
  expect(first).toMatchObject({ entity: 'correction', entityId: note })
  expect(first?.payload).toEqual({
    itemId: note,
    itemContent: '',
    field: 'categories',
    oldValue: [home],
    newValue: [home, garden],
    expectedCategoryIds: [],
  })
  await db.execute(Sql`UPDATE items SET membership_revision = 4`)
  await db.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
  await move(trips)
  const [second] = await send()
  expect(second?.payload).toMatchObject({ expectedMembershipRevision: 6 })
})

test.each([
  {
    name: 'moved again, the first move only takes it off its old fendle',
    moves: [[garden], [trips]],
    sent: [
      { newValue: [], expectedCategoryIds: [home] },
      { newValue: [trips], expectedCategoryIds: [] },
    ],
  },
  {
    name: 'added to a fendle and then taken off the old one, another device can’t prevent the first',
    moves: [[home, garden], [garden]],
    sent: [
      { newValue: [garden], expectedCategoryIds: [] },
      { newValue: [garden], expectedCategoryIds: [home] },
    ],
  },
  {
    name: 'added to a fendle and then moved to another, the second move doesn’t expect it on the old one',
    moves: [[home, garden], [trips]],
    sent: [
      { newValue: [], expectedCategoryIds: [] },
      { newValue: [trips], expectedCategoryIds: [] },
    ],
  },
])('if a note was $name', async ({ moves, sent }) => {
  for (const fendles of moves) await move(...fendles)
  expect((await send()).map(({ payload }) => payload)).toMatchObject(sent)
})

test.each([
  ['itself', note],
  ['as part of another', whole],
])(
  'a note that was moved and then deleted %s is put on its new fendle only after the deletion',
  async (_, deleted) => {
    await db.execute(Sql`UPDATE items SET parent_item_id = ? WHERE id = ?`, [whole, note])
    await write(makeNote, { id: whole, content: 'Groceries' })
    await db.execute(Sql`DELETE FROM ${MAIN_QUEUE_SQL}`)
    await move(garden)
    await write(deleteNotes, [deleted])
    expect(await send()).toMatchObject([
      { entity: 'correction', payload: { newValue: [] } },
      { entity: 'item', op: 'delete' },
      { entity: 'correction', payload: { newValue: [garden] } },
    ])
  },
)

test('undoing an unsent move leaves no trace', async () => {
  const { opId } = await move(garden)
  expect(await filings()).toEqual([{ category_id: garden, assigned_by: 'user' }])
  expect(await classification()).toBe('corrected')
  expect(await status()).toMatchObject({ receipt: { opId, state: 'pending' }, unsettled: true })

  expect(await write(undoFendleMove, opId)).toEqual({ outcome: 'cancelled' })
  expect(await filings()).toEqual([{ category_id: home, assigned_by: 'llm' }])
  expect(await classification()).toBe('pending')
  expect(await status()).toEqual({ receipt: null, unsettled: false })
  expect(await db.getAll(Sql`SELECT * FROM ${MAIN_QUEUE_SQL}`)).toEqual([])
  const expected = { outcome: 'nothing-to-undo', reason: 'already-settled' }
  expect(await write(undoFendleMove, opId)).toEqual(expected)
})

test('after one write moved several notes, undoing one move still sends the others', async () => {
  const others = [newId(), newId()]
  for (const id of others) await write(makeNote, { id, content: 'Tea' })
  await send()
  const changes = await write(async (ctx) => {
    const moved = []
    for (const noteId of others) moved.push(await setNoteFendles(ctx, { noteId, fendles: [trips] }))
    return moved.filter((change) => change !== null)
  })
  const [first, second] = changes
  expect(await write(undoFendleChanges, changes.slice(0, 1))).toEqual([first])
  expect((await send()).map(({ opId }) => opId)).toEqual([second?.opId])
  expect(await db.getAll(Sql`SELECT * FROM refused_writes`)).toEqual([])
})

test('undoing a move while it is being sent reverses it on the device immediately, and then on the server', async () => {
  const change = await move(garden)
  const sent = await send(async () => {
    expect(await write(undoFendleChanges, [change])).toEqual([change])
    expect(await fendlesOfNote(db, note)).toEqual([home])
    return APPLIED
  })
  expect(sent[1]?.payload).toMatchObject({ oldValue: [garden], newValue: [home] })
  expect(await status()).toEqual({ receipt: null, unsettled: false })
})

test('undoing a move whose request failed sends the opposite move, in case the server received the request', async () => {
  const { opId } = await move(garden)
  await expect(send(() => Promise.reject(new TypeError('No network.')))).rejects.toThrow()
  expect(await write(undoFendleMove, opId)).toMatchObject({ outcome: 'compensating' })
  expect(await fendlesOfNote(db, note)).toEqual([home])
  // The first move is sent again too, but leaves the note where it is.
  expect((await send()).map(({ payload }) => payload)).toMatchObject([
    { newValue: [home] },
    { newValue: [home] },
  ])
})

test.each([
  ['an unsent move', async () => {}],
  ['a move that the server accepted', () => send()],
])('undoing %s doesn’t put the note on a deleted fendle', async (_, between) => {
  const inbox = newId()
  const gone = { deleted_at: '2026-03-01T10:00:00.000000Z' }
  await addRows(db, fendles, [fendleRow({ id: inbox, name: 'Inbox' }), fendleRow({ id: trips })])
  const first = await move(home, trips)
  await send()
  const { opId } = await move(garden)
  await between()
  await addRows(db, fendles, [fendleRow({ id: home, ...gone })])
  expect(await write(undoFendleMove, opId)).toMatchObject({ outcome: 'compensating' })
  expect(await fendlesOfNote(db, note)).toEqual([trips])
  expect(await write(undoFendleMove, first.opId)).toMatchObject({ reason: 'changed-since' })

  const last = await move(garden)
  await db.execute(Sql`UPDATE categories SET deleted_at = ? WHERE id = ?`, [gone.deleted_at, trips])
  await write(undoFendleMove, last.opId)
  expect(await fendlesOfNote(db, note)).toEqual([inbox])
})

test('an unsent move can’t be undone after later moves, even if the note ends on the same fendle', async () => {
  const { opId } = await move(garden)
  await move(home)
  await move(garden)
  const expected = { outcome: 'nothing-to-undo', reason: 'changed-since' }
  expect(await write(undoFendleMove, opId)).toEqual(expected)
  expect(await fendlesOfNote(db, note)).toEqual([garden])
})

test('a move can still be cancelled after the server was too busy to accept it', async () => {
  const { opId } = await move(garden)
  await send({ result: 'error', message: 'Busy.' })
  expect(await write(undoFendleMove, opId)).toEqual({ outcome: 'cancelled' })
  expect(await send()).toEqual([])
})

test('undoing a move that the server accepted reverses it on the server too', async () => {
  const { opId } = await move(garden)
  await send()
  expect(await write(undoFendleMove, opId)).toMatchObject({ outcome: 'compensating' })
  expect(await fendlesOfNote(db, note)).toEqual([home])
  expect((await send())[0]?.payload).toMatchObject({ oldValue: [garden], newValue: [home] })
})

test('offline, `send()` doesn’t try to send a move, so it can still be cancelled', async () => {
  const client = await openTestClient()
  const { id: noteId } = await client.write(makeNote, { content: 'Tea' })
  const change = await client.write(setNoteFendles, { noteId, fendles: [trips] })
  await client.send()
  const undone = await client.write(undoFendleMove, change?.opId ?? '')
  expect(undone).toEqual({ outcome: 'cancelled' })
  await client.close()
})

test.each([
  ['an unsent move', async () => {}],
  ['a move that the server accepted', () => send()],
])('%s can’t be undone if the note was moved again', async (_, between) => {
  const first = await move(garden)
  await between()
  await move(trips)
  expect(await write(undoFendleChanges, [first])).toEqual([])
  expect(await fendlesOfNote(db, note)).toEqual([trips])
})

test.each<[string, Answer, object]>([
  [
    'the note had been moved elsewhere',
    { result: 'error', code: 'fendles_changed', message: 'Moved.', currentCategoryIds: [trips] },
    { fendlesChangedTo: [trips], refusedCode: 'fendles_changed', lastError: 'Moved.' },
  ],
  [
    'the note is gone',
    { result: 'error', code: 'not_found', message: 'Gone.' },
    { fendlesChangedTo: null, refusedCode: null, lastError: 'Gone.' },
  ],
])(
  'shows that a move was refused because %s, until the person has seen it',
  async (_why, answer, expected) => {
    const { opId } = await move(garden)
    await send(answer)
    const receipt = { opId, after: [garden], state: 'failed', ...expected }
    expect(await status()).toMatchObject({ receipt, unsettled: false })
    await write(markFendleMoveSeen, opId)
    expect(await status()).toMatchObject({ receipt: null })
  },
)

test.each<[string, () => Promise<unknown>]>([
  ['on this device', () => move(trips).then(() => send())],
  [
    'on another device',
    () =>
      db.execute(
        Sql`UPDATE items SET membership_revision = 9, classification_status = 'corrected'`,
      ),
  ],
])('forgets a refused move once the note has been filed by hand %s', async (_where, fileAgain) => {
  await move(garden)
  await send({ result: 'error', code: 'not_found', message: 'Gone.', membershipRevision: 8 })
  expect(await status()).toMatchObject({ receipt: { state: 'failed' } })
  await fileAgain()
  expect(await status()).toEqual({ receipt: null, unsettled: false })
})

test('sending a refused note again also sends its moves', async () => {
  const { id: noteId } = await write(makeNote, { content: 'Tea' })
  await write(setNoteFendles, { noteId, fendles: [garden] })
  await send({ result: 'error', code: 'not_valid' })
  expect(await readNoteFendleMoveStatus(db, noteId)).toMatchObject({ receipt: { state: 'failed' } })
  await write(sendRefusedNote, noteId)
  expect(await readNoteFendleMoveStatus(db, noteId)).toMatchObject({ receipt: null })
  expect((await send()).map(({ entity }) => entity)).toEqual(['item', 'correction'])
})

test.each([
  ['before the merge is downloaded', false],
  ['after the merge is downloaded', true],
])(
  'a move to a fendle that the server merged into another can be undone %s',
  async (_, isDownloaded) => {
    const twin = newId()
    const { opId } = await move(twin)
    const payload = { name: 'Trips' }
    await write((ctx) => ctx.queue({ entity: 'category', entityId: twin, op: 'upsert', payload }))
    await send({ ...APPLIED, canonicalId: trips })
    if (isDownloaded) {
      const sql = Sql`UPDATE item_categories SET category_id = ? WHERE category_id = ?`
      await db.execute(sql, [trips, twin])
    }
    expect(await write(undoFendleMove, opId)).toMatchObject({ outcome: 'compensating' })
    expect(await fendlesOfNote(db, note)).toEqual([home])
  },
)
