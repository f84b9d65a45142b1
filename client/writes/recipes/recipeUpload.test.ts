import { type FreeId, idFrom, newId, type ThingId } from '@fendles/core/ids/recordId'
import { testFood, testSelection, testTimer } from '@fendles/core/recipes/records/testRecords'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { PushResult } from '@fendles/core/wire/push'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, thingRow } from '../../database/testRows'
import { createUploader } from '../../upload/createUploader'
import { textBeforeItsTasks } from '../checklists/editHolds'
import { changeNoteText } from '../note-document/changeNoteText'
import { makeNote } from '../notes/makeNote'
import { runWrite, type Write, type WriteContext } from '../runWrite'
import { completeTask } from '../tasks/taskActions'
import { recipeOrder, settleRecipeChange } from './recipeUpload'
import { linkPart, plannedTask, recordChange, recordPart, taskPart } from './testRecipes'
import { writeRecipeAction } from './writeRecipeAction'
import { writeRecipeRecord } from './writeRecipeRecord'

const [soup, stew, leeks, cooking, one, two, three] = Array.from({ length: 7 }, () =>
  newId(),
).toSorted() as [FreeId, FreeId, FreeId, FreeId, FreeId, FreeId, FreeId]
const CHOICE = testSelection()

let db: TestLibrary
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
const thingRows = () => db.getAll(Sql`SELECT * FROM entities ORDER BY id`)

function upload(): Promise<void> {
  const push = async (ops: OutboxOp[]) => {
    requests.push(ops.map(({ entityId }) => entityId))
    return ops.map((op) => ({ opId: op.opId, ...answerTo(op) }))
  }
  const [holdRules, settleSteps] = [[recipeOrder, textBeforeItsTasks], [settleRecipeChange]]
  return createUploader({ db, api: { push }, holdRules, settleSteps }).uploadMain()
}

function planCooking(ctx: WriteContext): Promise<string> {
  return writeRecipeAction(ctx, {
    recipeId: soup,
    taskPreconditions: [{ id: leeks, expectedFields: { dueOn: null } }],
    operations: [
      recordPart(recordChange(soup, one, plannedTask(cooking))),
      taskPart(cooking, { kind: 'task', name: 'Cook' }),
      taskPart(leeks, { dueOn: '2026-03-01' }),
    ],
  })
}

const REFUSED = { result: 'error', code: 'entity_changed', message: 'No.' } as const

test('sends a change as soon as the server has what it depends on', async () => {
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

test('a change to a recipe’s task waits until the text of the task’s note is sent', async () => {
  const { id: noteId } = await write(makeNote, { content: 'Shop' })
  await upload()
  await write(changeNoteText, { noteId, content: 'Shop\n[ ] milk' })
  const milk = await db.get<{ id: ThingId }>(Sql`SELECT id FROM entities WHERE name = 'milk'`)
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
  await db.execute(Sql`DELETE FROM note_text_updates`)
  await upload()
  expect(requests.slice(-2)).toEqual([[soup], [one]])
})

test('reverts a refused action, except for a task that has changed since', async () => {
  const before = await thingRows()
  await write(planCooking)
  answerTo = () => REFUSED
  await upload()
  expect(await thingRows()).toEqual(before)

  await db.execute(Sql`DELETE FROM refused_writes`)
  await write(planCooking)
  await write((ctx) => ctx.bulk(() => ctx.update(things, leeks, { name: 'Two leeks' })))
  await upload()
  const left = { name: 'Two leeks', due_on: '2026-03-01' }
  expect(await thingRows()).toMatchObject([{}, {}, left])
})

test('after a refused action, later changes to the recipe are refused too, but not timers and done tasks', async () => {
  await write(planCooking)
  await choose(soup, two)
  await choose(stew, three)
  const timer = newId()
  await write(writeRecipeRecord, recordChange(soup, timer, testTimer({ state: 'running' })))
  await write(completeTask, leeks)
  answerTo = ({ entity }) => (entity === 'recipe_action' ? REFUSED : { result: 'applied' })
  await upload()
  expect(requests).toEqual([[soup], [three], [timer, leeks]])
  const refused = await db.getAll(Sql`SELECT entity, message FROM refused_writes ORDER BY op_id`)
  const message = 'An earlier recipe edit conflicted. Review these changes together.'
  expect(refused).toEqual([
    { entity: 'recipe_action', message: 'No.' },
    { entity: 'recipe_record', message },
  ])

  const stopped = testTimer({ state: 'canceled' })
  await write(writeRecipeRecord, recordChange(soup, timer, stopped, { revision: 1 }))
  await upload()
  expect(requests.at(-1)).toEqual([timer])
  expect(await db.getAll(Sql`SELECT 1 FROM refused_writes`)).toHaveLength(2)
})

test('the person isn’t told if the server refuses a timer or a food found automatically for an ingredient', async () => {
  answerTo = () => REFUSED
  const foodPart = (foodOrigin: 'automatic' | 'person') =>
    recordPart(recordChange(soup, newId(), testFood({ foodOrigin })))
  const save = (operations: ReturnType<typeof recordPart>[]) =>
    write(writeRecipeAction, { recipeId: soup, taskPreconditions: [], operations })
  await write(writeRecipeRecord, recordChange(soup, one, testTimer()))
  await save([foodPart('automatic'), foodPart('automatic')])
  await upload()
  expect(await db.getAll(Sql`SELECT 1 FROM refused_writes`)).toEqual([])
  expect(await db.getAll(Sql`SELECT id FROM recipe_records`)).toEqual([{ id: one }])
  await save([foodPart('automatic'), foodPart('person')])
  await upload()
  expect(await db.getAll(Sql`SELECT 1 FROM refused_writes`)).toHaveLength(1)
})
