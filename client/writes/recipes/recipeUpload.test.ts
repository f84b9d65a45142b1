import { type FreeId, idFrom, newId, type ThingId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { PushResult } from '@fendles/core/wire/push'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { writeClientState } from '../../database/clientState'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, thingRow } from '../../database/testRows'
import { createUploader } from '../../upload/createUploader'
import { textBeforeItsTasks } from '../checklists/editHolds'
import { changeNoteText } from '../note-document/changeNoteText'
import { makeNote } from '../notes/makeNote'
import { runWrite, type Write, type WriteContext } from '../runWrite'
import { completeTask } from '../tasks/taskActions'
import { readRecipeRecordState } from './recipeRecordState'
import { recipeOrder, settleRecipeChange } from './recipeUpload'
import { linkPart, recordChange, recordPart, taskPart } from './testRecipes'
import { writeRecipeAction } from './writeRecipeAction'
import { writeRecipeRecord } from './writeRecipeRecord'

const [soup, stew, leeks, cooking, one, two, three] = Array.from({ length: 7 }, () =>
  newId(),
).toSorted() as [FreeId, FreeId, FreeId, FreeId, FreeId, FreeId, FreeId]
const CHOICE = { kind: 'selection', portion: 1 }

let db: TestLibrary
/** The things and records of every request. */
let requests: string[][]
let answerTo: (op: OutboxOp) => Omit<PushResult, 'opId'>

beforeEach(async () => {
  db = await openTestLibrary()
  await addRows(db, things, [
    thingRow({ id: soup, kind: 'recipe' }),
    thingRow({ id: stew, kind: 'recipe' }),
    thingRow({ id: leeks, name: 'Leeks', state: 'open' }),
  ])
  requests = []
  answerTo = () => ({ result: 'applied' })
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })
const choose = (recipeId: ThingId, recordId: string, revision = 0) =>
  write(writeRecipeRecord, recordChange(recipeId, recordId, CHOICE, { revision }))
const stateOf = (recipeId: ThingId) => readRecipeRecordState(db, TEST_USER, recipeId)
const thingRows = () => db.getAll('SELECT * FROM entities ORDER BY id')

function upload(): Promise<void> {
  const push = async (ops: OutboxOp[]) => {
    requests.push(ops.map(({ entityId }) => entityId))
    return ops.map((op) => ({ opId: op.opId, ...answerTo(op) }))
  }
  const [holdRules, settleSteps] = [[recipeOrder, textBeforeItsTasks], [settleRecipeChange]]
  return createUploader({ db, api: { push }, holdRules, settleSteps }).uploadMain()
}

/** Plans to cook, and puts the leeks off until then. */
function planCooking(ctx: WriteContext): Promise<string> {
  return writeRecipeAction(ctx, {
    recipeId: soup,
    taskPreconditions: [{ id: leeks, expectedFields: { dueOn: null } }],
    operations: [
      recordPart(recordChange(soup, one, { kind: 'planned_task', taskId: cooking })),
      taskPart(cooking, { kind: 'task', name: 'Cook' }),
      taskPart(leeks, { dueOn: '2026-03-01' }),
    ],
  })
}

const REFUSED = { result: 'error', code: 'entity_changed', message: 'No.' } as const

test('a change leaves once the server has what it builds on, and no later', async () => {
  await choose(soup, one)
  await choose(stew, two)
  await choose(soup, one, 1)
  const { id: noteId } = await write(makeNote, { content: 'Shop' })
  await write(writeRecipeAction, {
    recipeId: stew,
    taskPreconditions: [],
    operations: [linkPart(noteId, leeks)],
  })
  await upload()
  expect(requests).toEqual([[one, two], [one, noteId], [stew]])
})

test('a recipe waits with a task whose words the server lacks', async () => {
  const { id: noteId } = await write(makeNote, { content: 'Shop' })
  await upload()
  await write(changeNoteText, { noteId, content: 'Shop\n[ ] milk' })
  const milk = await db.get<{ id: ThingId }>("SELECT id FROM entities WHERE name = 'milk'")
  const taskId = milk?.id ?? idFrom<ThingId>('')
  await write(writeRecipeAction, {
    recipeId: soup,
    taskPreconditions: [{ id: taskId, expectedFields: { name: 'milk' } }],
    operations: [taskPart(taskId, { dueOn: '2026-03-01' })],
  })
  await choose(soup, one)
  requests = []
  await expect(upload()).rejects.toThrow()
  expect(requests).toEqual([])
  await db.execute('DELETE FROM note_text_updates')
  await upload()
  expect(requests.slice(-2)).toEqual([[soup], [one]])
})

test('a refused action is taken back, but for a task that was changed since', async () => {
  const before = await thingRows()
  await write(planCooking)
  answerTo = () => REFUSED
  await upload()
  expect(await thingRows()).toEqual(before)
  expect((await stateOf(soup)).groupConflicts).toMatchObject([
    { message: 'No.', recovery: { unresolved: [], rows: [{}, { after: { name: 'Cook' } }, {}] } },
  ])

  await db.execute('DELETE FROM refused_writes')
  await write(planCooking)
  await write((ctx) => ctx.bulk(() => ctx.update(things, leeks, { name: 'Two leeks' })))
  await upload()
  const left = { name: 'Two leeks', due_on: '2026-03-01' }
  expect(await thingRows()).toMatchObject([{}, {}, left])
  const { groupConflicts } = await stateOf(soup)
  expect(groupConflicts).toMatchObject([{ recovery: { unresolved: [`entity:${leeks}`] } }])
})

test('what was done to a recipe over a refused action joins it; ticks and timers don’t', async () => {
  await write(planCooking)
  await choose(soup, two)
  await choose(stew, three)
  const timer = newId()
  await write(writeRecipeRecord, recordChange(soup, timer, { kind: 'timer', state: 'running' }))
  await write(completeTask, leeks)
  answerTo = ({ entity }) => (entity === 'recipe_action' ? REFUSED : { result: 'applied' })
  await upload()
  expect(requests).toEqual([[soup], [three], [timer, leeks]])
  const refused = await db.getAll('SELECT entity, message FROM refused_writes ORDER BY op_id')
  const message = 'An earlier recipe edit conflicted. Review these changes together.'
  expect(refused).toEqual([
    { entity: 'recipe_action', message: 'No.' },
    { entity: 'recipe_record', message },
  ])

  const stopped = { kind: 'timer', state: 'canceled' }
  await write(writeRecipeRecord, recordChange(soup, timer, stopped, { revision: 1 }))
  await upload()
  expect(requests.at(-1)).toEqual([timer])
  expect(await db.getAll('SELECT 1 FROM refused_writes')).toHaveLength(2)
})

test('the state of a recipe tells what is saved, on its way and held up', async () => {
  await choose(soup, one)
  await upload()
  await choose(soup, two)
  await write(writeRecipeAction, {
    recipeId: soup,
    taskPreconditions: [],
    operations: [recordPart(recordChange(soup, three, CHOICE))],
  })
  answerTo = ({ entity }) => ({ result: 'error', message: `Busy with ${entity}.` })
  await expect(upload()).rejects.toThrow()
  const { records, heldActions } = await stateOf(soup)
  expect(records).toMatchObject([
    { id: one, status: 'saved', error: null },
    { id: two, status: 'failed', error: 'Busy with recipe_record.' },
    { id: three, status: 'pending', error: null },
  ])
  expect(heldActions).toEqual([])
  await expect(readRecipeRecordState(db, stew, soup)).rejects.toThrow('another account')
})

test('refused changes come in the order in which they were made, and hold up later ones', async () => {
  await choose(soup, one)
  await upload()
  for (const id of [three, two]) await choose(soup, id)
  answerTo = () => REFUSED
  await upload()
  await db.execute("UPDATE refused_writes SET refused_at = iif(entity_id = ?, '2', '1')", [three])
  await choose(soup, one, 1)
  const { conflicts, records, heldActions } = await stateOf(soup)
  expect(conflicts.map(({ entityId }) => entityId)).toEqual([three, two])
  expect(records).toMatchObject([{ id: one, status: 'pending' }])
  expect(heldActions).toMatchObject([{ entityId: one, payload: { expectedRevision: 1 } }])
})

test('a review shows the refused changes that it has not settled yet', async () => {
  const refusal = (op_id: string) => ({
    op_id,
    entity: 'recipe_record',
    entity_id: one,
    op: 'upsert',
    payload: '{"a":1}',
    message: 'No.',
  })
  const name = `recipe-review:${JSON.stringify([TEST_USER, soup, 'r'])}`
  await db.writeTransaction(async (tx) => {
    const refusals = ['new', 'begun', 'sent'].map(refusal)
    await writeClientState(tx, `recipe-review-screen:${JSON.stringify([TEST_USER, soup])}`, 'r')
    await writeClientState(tx, name, JSON.stringify({ refusals }))
    await writeClientState(tx, `${name}:attempt:begun`, 'started')
    await writeClientState(tx, `${name}:attempt:sent`, newId())
  })
  const { reviewHeld } = await stateOf(soup)
  expect(reviewHeld).toMatchObject([
    { opId: 'new', entityId: one, payload: { a: 1 }, error: 'No.' },
    { opId: 'begun' },
  ])
})
