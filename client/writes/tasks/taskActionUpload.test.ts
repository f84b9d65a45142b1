import { type NoteId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import { base64OfBytes } from '@fendles/core/values/base64'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { PushResult } from '@fendles/core/wire/push'
import { afterEach, beforeEach, expect, test } from 'vitest'
import * as Y from 'yjs'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import { linkRow, noteRow, thingRow } from '../../database/testRows'
import { MAIN_QUEUE_SQL } from '../../schema/uploadQueue'
import { createUploader } from '../../upload/createUploader'
import type { PushApi } from '../../upload/pushApi'
import { documentOf, readStoredDocument, textsOf } from '../note-document/storedDocument'
import { runWrite, type WriteContext } from '../runWrite'
import { settleLeftoverTaskRefusals } from './restoreTaskAction'
import { readTaskActionSnapshot, saveTaskActionSnapshot } from './taskActionSnapshot'
import { settleTaskAction, taskActionOrder } from './taskActionUpload'

const BEFORE = '# Shopping\n- [ ] Milk\n- [ ] Bread'
const AFTER = '# Shopping\n- [x] Milk\n- [ ] Bread'
const DONE_AT = '2026-03-01T10:00:00.000000Z'

let db: TestLibrary
let milk: ThingId
let shopping: NoteId

beforeEach(async () => {
  db = await openTestLibrary()
  ;[milk, shopping] = [newId(), newId()]
})
afterEach(() => db.close())

/** Ticks a task found in the note, which changes its origin from "found" to "person". */
async function tickMilk(ctx: WriteContext) {
  const start = BEFORE.indexOf('Milk')
  const anchor = anchorize(BEFORE, start, start + 'Milk'.length)
  const opId = ctx.newId()
  await ctx.insert(notes, noteRow({ id: shopping, content: AFTER }))
  const done = { state: 'done', state_at: DONE_AT, state_change_id: opId }
  await ctx.insert(things, thingRow({ id: milk, origin: 'person', ...done }))
  const linkAnchor = {
    anchor_start: anchor.anchorStart,
    anchor_end: anchor.anchorEnd,
    anchor_hash: anchor.anchorHash,
    anchor_text: anchor.anchorText,
  }
  await ctx.insert(thingLinks, linkRow(shopping, milk, linkAnchor))
  const stamp = { op: 'upsert', opId, clientUpdatedAt: ctx.now } as const
  const expectedFields = { state: 'open', stateAt: null, stateChangeId: null }
  const tick = { state: 'done', stateAt: DONE_AT, expectedFields }
  const text = { content: AFTER, contentBase: BEFORE }
  const operations = [
    { ...stamp, entity: 'entity', entityId: milk, payload: tick } as const,
    { ...stamp, entity: 'item', entityId: shopping, payload: text } as const,
  ]
  const action = { entity: 'task_action', entityId: milk, op: 'upsert' } as const
  await ctx.queue({ ...action, payload: { operations } }, { opId })
  const originChange = { before: 'found', after: 'person' } as const
  await saveTaskActionSnapshot(ctx.tx, { opId, operations, changes: [{ id: milk, originChange }] })
  return opId
}

function uploaderTo(push: PushApi['push']) {
  const holdRules = [taskActionOrder]
  return createUploader({ db, api: { push }, holdRules, settleSteps: [settleTaskAction] })
}

const upload = (answer: Omit<PushResult, 'opId'>) =>
  uploaderTo(async (ops) => ops.map(({ opId }) => ({ opId, ...answer }))).uploadMain()

const REFUSED = { result: 'error', code: 'entity_changed', message: 'No.' } as const

const task = () => db.get(Sql`SELECT state, state_at, state_change_id, origin FROM entities`)
const text = async () =>
  (await db.get<{ content: string }>(Sql`SELECT content FROM items`))?.content
const OPEN_AGAIN = { state: 'open', state_at: null, state_change_id: null, origin: 'found' }

test('reverts a refused tick in the task and in its note', async () => {
  const opId = await runWrite(db, tickMilk, [])
  await db.execute(Sql`UPDATE items SET content = 'Soon:\n' || content`)
  await upload(REFUSED)
  expect(await task()).toEqual(OPEN_AGAIN)
  expect(await text()).toBe(`Soon:\n${BEFORE}`)
  expect(await readTaskActionSnapshot(db, opId)).toBeNull()
  expect(await db.getAll(Sql`SELECT * FROM ${MAIN_QUEUE_SQL}`)).toEqual([])
})

test.each([
  ['ticked again', Sql`UPDATE entities SET state_change_id = 'later'`],
  ['deleted', Sql`UPDATE entities SET deleted_at = '2026'`],
])('doesn’t revert a refused tick if the task has since been %s', async (_, change) => {
  await runWrite(db, tickMilk, [])
  await db.execute(change)
  const before = await task()
  await upload(REFUSED)
  expect(await text()).toBe(AFTER)
  expect(await task()).toEqual(before)
})

test.each([
  ['the note was deleted', Sql`UPDATE items SET deleted_at = '2026'`, AFTER],
  ['the note no longer has its line', Sql`UPDATE items SET content = 'Nothing'`, 'Nothing'],
])('reopens a task after a refused tick even if %s', async (_, change, content) => {
  await runWrite(db, tickMilk, [])
  await db.execute(change)
  await upload(REFUSED)
  expect(await text()).toBe(content)
  expect(await task()).toEqual(OPEN_AGAIN)
})

test('adds an accepted tick to its note’s document', async () => {
  const opId = await runWrite(db, tickMilk, [])
  const document = new Y.Doc()
  const body = document.getText('body')
  body.insert(0, BEFORE)
  const state = Y.encodeStateAsUpdate(document)
  await db.execute(Sql`INSERT INTO note_text_docs VALUES (?, ?, '')`, [shopping, state])
  let update = ''
  document.on('update', (made: Uint8Array) => {
    update = base64OfBytes(made)
  })
  const at = BEFORE.indexOf('[ ]') + 1
  const character = { client: document.clientID, clock: 0 }
  document.transact(() => {
    body.delete(at, 1)
    body.insert(at, 'x')
  })
  const box = {
    taskId: milk,
    syntax: 'markdown' as const,
    before: ' ' as const,
    after: 'x' as const,
    oldCharacter: character,
    newCharacter: character,
    leftNeighbor: null,
    rightNeighbor: null,
  }
  const receipt = { noteId: shopping, update, boxes: [box] }
  await upload({ result: 'applied', taskDocuments: [receipt] })
  const { confirmed } = await readStoredDocument(db, shopping)
  expect(textsOf(documentOf(confirmed)).body).toBe(AFTER)
  expect(await readTaskActionSnapshot(db, opId)).toBeNull()
})

test('reverts a refused tick at the next start if it wasn’t reverted immediately', async () => {
  const opId = await runWrite(db, tickMilk, [])
  const ticked = await task()
  await settleLeftoverTaskRefusals(db)
  expect(await task()).toEqual(ticked)
  await db.execute(Sql`INSERT INTO refused_writes (op_id, entity) VALUES (?, 'task_action')`, [
    opId,
  ])
  await db.execute(Sql`INSERT INTO client_state VALUES ('task-action-snapshot:odd', '{')`)
  await settleLeftoverTaskRefusals(db)
  expect(await task()).toEqual(OPEN_AGAIN)
})

test('changes after a tick wait for the server’s answer if they affect the same note', async () => {
  const requests: string[][] = []
  const push = async (ops: OutboxOp[]) => {
    requests.push(ops.map(({ entity }) => entity))
    return ops.map(({ opId }) => ({ opId, result: 'applied' as const }))
  }
  const edit = (ctx: WriteContext, entityId: NoteId) =>
    ctx.queue({ entity: 'item', entityId, op: 'upsert', payload: { title: 'List' } })
  await runWrite(db, edit, [shopping])
  await runWrite(db, tickMilk, [])
  await runWrite(db, edit, [newId()])
  await runWrite(db, edit, [shopping])
  await uploaderTo(push).uploadMain()
  expect(requests).toEqual([['item', 'task_action', 'item'], ['item']])
})
