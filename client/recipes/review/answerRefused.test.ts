import { type FreeId, newId } from '@fendles/core/ids/recordId'
import { testSelection, testVersion } from '@fendles/core/recipes/records/testRecords'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { OutboxOp } from '@fendles/core/wire/operations'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { writeLibraryFact } from '../../database/libraryFactTable'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, GONE, rowTimes, thingRow } from '../../database/testRows'
import { readOnce } from '../../reads/makeRead'
import { createUploader } from '../../upload/createUploader'
import { recipeOrder, settleRecipeChange } from '../../writes/recipes/recipeUpload'
import { plannedTask, recordChange, recordPart, taskPart } from '../../writes/recipes/testRecipes'
import { writeRecipeAction } from '../../writes/recipes/writeRecipeAction'
import { runWrite, type Write } from '../../writes/runWrite'
import { recipeLocalName } from '../recipeLocalName'
import { keepMineAsCopy, keepSaved, NeedsConnectionError, tryAgain } from './answerRefused'
import { forgetRecipeChanges, recipesToReviewRead } from './recipesToReview'

const [soup, version, choice, plan, cook, leeks, salt] = Array.from({ length: 7 }, () =>
  newId(),
) as [FreeId, FreeId, FreeId, FreeId, FreeId, FreeId, FreeId]

let db: TestLibrary
let takesChanges: boolean

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })
const records = () => db.getAll(Sql`SELECT id, revision, content FROM recipe_records ORDER BY id`)
const refused = () => db.getAll(Sql`SELECT op_id FROM refused_writes`)
const toReview = () => readOnce(db, recipesToReviewRead())

async function upload() {
  const answer = (takes: boolean) =>
    takes ? { result: 'applied' as const } : { result: 'error' as const, code: 'entity_changed' }
  const push = async (ops: OutboxOp[]) => ops.map(({ opId }) => ({ opId, ...answer(takesChanges) }))
  const rules = { holdRules: [recipeOrder], settleSteps: [settleRecipeChange] }
  await createUploader({ db, api: { push }, ...rules }).uploadMain()
  return { kind: 'updated' as const }
}

const recovery = { client: { write }, recipeId: soup, sync: upload }

/**
 * Two changes are refused: the first adds a "Cook" task and gives two others a due date, the second
 * chooses eight servings.
 */
beforeEach(async () => {
  db = await openTestLibrary()
  const row = { user_id: TEST_USER, recipe_id: soup, revision: 1, ...rowTimes }
  await addRows(db, things, [
    thingRow({ id: soup, name: 'Soup', kind: 'recipe' }),
    thingRow({ id: leeks, name: 'Leeks' }),
    thingRow({ id: salt, name: 'Salt' }),
  ])
  await addRows(db, recipe_records, [
    { ...row, id: version, content: testVersion() },
    { ...row, id: choice, content: testSelection({ sourceRevisionId: version }) },
  ])
  const forEight = testSelection({
    sourceRevisionId: version,
    cookingServings: 8,
    batchScale: 2,
  })
  takesChanges = false
  await write(writeRecipeAction, {
    recipeId: soup,
    taskPreconditions: [leeks, salt].map((id) => ({ id, expectedFields: { dueOn: null } })),
    operations: [
      recordPart(recordChange(soup, plan, plannedTask(cook))),
      taskPart(cook, { kind: 'task', name: 'Cook' }),
      taskPart(leeks, { dueOn: '2026-03-01' }),
      taskPart(salt, { dueOn: '2026-03-01' }),
    ],
  })
  await write(writeRecipeAction, {
    recipeId: soup,
    taskPreconditions: [],
    operations: [recordPart(recordChange(soup, choice, forEight, { revision: 1 }))],
  })
  await upload()
})
afterEach(() => db.close())

test('applies refused changes again, except to tasks that have changed since', async () => {
  expect(await refused()).toHaveLength(2)
  await write(async (ctx) =>
    ctx.bulk(async () => {
      await ctx.update(things, leeks, { due_on: '2026-04-04' })
      await ctx.update(things, salt, GONE)
    }),
  )
  takesChanges = true
  await tryAgain(recovery)
  await upload()
  expect(await refused()).toEqual([])
  expect(await records()).toMatchObject([
    { id: version },
    { id: choice, revision: 2, content: expect.stringContaining('"cookingServings":8') },
    { id: plan, revision: 1 },
  ])
  const tasks = await db.getAll(
    Sql`SELECT id, due_on FROM entities WHERE kind = 'task' ORDER BY id`,
  )
  expect(tasks).toEqual([
    { id: cook, due_on: null },
    { id: leeks, due_on: '2026-04-04' },
    { id: salt, due_on: null },
  ])
})

test('turns the person’s version into a new note and keeps the saved recipe, but only while online', async () => {
  const saved = await records()
  const offline = { ...recovery, sync: async () => ({ kind: 'offline' as const }) }
  for (const answer of [tryAgain, keepSaved]) {
    await expect(answer(offline)).rejects.toThrow(NeedsConnectionError)
  }
  const texts = { title: 'Soup', body: 'Steps' }
  await expect(keepMineAsCopy(offline, texts)).rejects.toThrow(NeedsConnectionError)
  expect(await refused()).toHaveLength(2)

  await keepMineAsCopy(recovery, texts)
  expect(await db.getAll(Sql`SELECT title, content AS body FROM items`)).toEqual([texts])
  expect([await refused(), await records()]).toEqual([[], saved])
})

test('refused changes wait for review; those to a deleted recipe can be discarded, but not tried again', async () => {
  const draft = JSON.stringify({ sourceRevisionId: version, changes: [{}] })
  await db.writeTransaction((tx) =>
    writeLibraryFact(tx, recipeLocalName(TEST_USER, ['draft', soup]), draft),
  )
  const waiting = { recipeId: soup, refused: 2, hasDraft: 1 }
  expect(await toReview()).toEqual([{ ...waiting, name: 'Soup' }])
  await write((ctx) => ctx.bulk(() => ctx.update(things, soup, GONE)))
  expect(await toReview()).toEqual([{ ...waiting, name: null }])
  await expect(tryAgain(recovery)).rejects.toThrow('Restore the recipe')
  await write(forgetRecipeChanges, soup)
  expect(await toReview()).toEqual([])
})
