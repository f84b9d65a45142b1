import { newId } from '@fendles/core/ids/recordId'
import { liveRecordsOf } from '@fendles/core/recipes/records/liveRecords'
import type { ChangeTarget, RecipeVersion } from '@fendles/core/recipes/records/recordContents'
import { testChange, testFood, testStep } from '@fendles/core/recipes/records/testRecords'
import { Sql } from '@fendles/core/schema/sql'
import { recipeMadeCount } from '@fendles/core/things/recipeMadeCount'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { readOnce } from '../reads/makeRead'
import { markRecipesMade, markRecipesNotMade } from '../writes/things/recipesMade'
import {
  openTestRecipes,
  REFUSED,
  SELECTION_ID,
  SHOWN,
  SOUP,
  type TestRecipes,
  VERSION,
  VERSION_ID,
} from './testRecipeReader'
import { openCooksRead } from './timersRead'

let recipes: TestRecipes
beforeEach(async () => {
  recipes = await openTestRecipes()
  await recipes.download({ [VERSION_ID]: VERSION })
})
afterEach(() => recipes.db.close())

const sessionId = newId()
const onScreen = { base: VERSION, personalChanges: [], selection: SHOWN }
const changeOf = (target: ChangeTarget) => testChange(target, VERSION_ID)
const cooked = () => recipes.reader.viewCook(SOUP, sessionId)

/** Returns the id of the new version, which is shown from now on. */
async function readSourceAgain(version: RecipeVersion): Promise<string> {
  const sourceRevisionId = newId()
  await recipes.download({ [sourceRevisionId]: version })
  const { context: expected } = await recipes.reader.view(SOUP)
  await recipes.reader.selectVersion(SOUP, { expected, sourceRevisionId })
  return sourceRevisionId
}

test('a cook starts with the servings on screen, and saves them', async () => {
  const { reader } = recipes
  await reader.startCook(SOUP, sessionId)
  expect(await cooked()).toMatchObject({
    selection: { sourceRevisionId: VERSION_ID, cookingServings: 4 },
    session: { currentStepId: 'mix', cookingServings: 4, finishedAt: null },
  })
})

test('a cook follows the recipe, and keeps its step, its ticks and the changes made for it', async () => {
  const { reader, download } = recipes
  await download({ [SELECTION_ID]: SHOWN })
  await reader.startCook(SOUP, sessionId)
  const [flour, milk] = VERSION.ingredients
  if (!flour || !milk) return expect.unreachable()
  const forThisCook = changeOf({ type: 'ingredient', id: 'milk', value: { ...milk, text: 'oats' } })
  const tick = { stepId: 'mix', useId: 'use', checked: true }
  await reader.updateCook(SOUP, { sessionId, type: 'move', stepId: 'boil' })
  await reader.updateCook(SOUP, { sessionId, type: 'check', ...tick })
  await reader.updateCook(SOUP, { sessionId, type: 'change', change: forThisCook })

  const amount = { ...flour.amount, value: 300, text: '300 g' }
  await download({
    [newId()]: changeOf({ type: 'ingredient', id: 'flour', value: { ...flour, amount } }),
    [newId()]: changeOf({ type: 'yield', value: 8 }),
  })
  const kept = {
    currentStepId: 'boil',
    checkedUses: [{ stepId: 'mix', ingredientUseId: 'use' }],
    cookingServings: 4,
  }
  expect(await cooked()).toMatchObject({
    recipe: { ingredients: [{ amount: { value: 300 } }, { text: 'oats' }] },
    session: { ...kept, batchScale: 0.5 },
  })

  const nextId = await readSourceAgain({ ...VERSION, ingredients: [flour] })
  expect(await cooked()).toMatchObject({ id: nextId, session: { ...kept, batchScale: 1 } })
  expect((await cooked()).recipe.ingredients).toEqual([flour])

  const { revision: sessionRevision } = (await cooked()).sessionRow
  const occurredAt = '2026-03-01T10:00:00.000Z'
  await reader.finishCook({ recipeId: SOUP, sessionId, sessionRevision, occurredAt, note: null })
  const { state } = await reader.view(SOUP)
  const [made] = liveRecordsOf(state.records, 'occurrence')
  expect(made?.content).toMatchObject({ sourceRevisionId: nextId, batchScale: 1 })
})

test.each([
  ['is replaced', ['mix', 'simmer', 'serve'], 'simmer'],
  ['is removed', ['mix', 'serve'], 'serve'],
  ['is removed as the last one', ['mix'], 'mix'],
  ['and all before it are replaced', ['stir', 'simmer'], 'stir'],
])('if the current step %s, the cook goes on at its place', async (_how, steps, expected) => {
  const { reader } = recipes
  await reader.startCook(SOUP, sessionId)
  await reader.updateCook(SOUP, { sessionId, type: 'move', stepId: 'boil' })
  await readSourceAgain({ ...VERSION, steps: steps.map((id) => testStep(id, id)) })
  expect((await cooked()).session.currentStepId).toBe(expected)
})

test('a cook that was left open is over once the recipe has been made', async () => {
  const { reader, db, download } = recipes
  await download({ [SELECTION_ID]: SHOWN })
  await reader.startCook(SOUP, sessionId)
  const openCooks = () => readOnce(db, openCooksRead(SOUP))
  expect(await openCooks()).toEqual([{ id: sessionId, versionId: VERSION_ID }])
  await new Promise((resolve) => setTimeout(resolve, 2))
  const made = { occurrenceId: newId(), occurredAt: '2026-03-01T10:00:00.000Z', note: null }
  await reader.recordCook(SOUP, { ...onScreen, ...made })
  expect(await openCooks()).toEqual([])
})

test('a cook can begin anew until it is finished', async () => {
  const { reader } = recipes
  await reader.startCook(SOUP, sessionId)
  await reader.updateCook(SOUP, { sessionId, type: 'move', stepId: 'boil' })
  const change = changeOf({ type: 'step', id: 'mix', value: testStep('mix', 'Whisk.') })
  await reader.updateCook(SOUP, { sessionId, type: 'change', change })
  await reader.beginCookAnew(SOUP, sessionId)
  expect(await cooked()).toMatchObject({
    recipe: { steps: [{ text: 'Mix.' }, {}] },
    session: { currentStepId: 'mix', sessionChanges: [] },
  })

  const { revision: sessionRevision } = (await cooked()).sessionRow
  const endedAt = '2026-03-01T10:00:00.000Z'
  await reader.endCook({ recipeId: SOUP, sessionId, sessionRevision, endedAt })
  const finished = 'This cook is already finished.'
  await expect(reader.beginCookAnew(SOUP, sessionId)).rejects.toThrow(finished)
  const move = { sessionId, type: 'move', stepId: 'boil' } as const
  await expect(reader.updateCook(SOUP, move)).rejects.toThrow(finished)
  const unknown = reader.beginCookAnew(SOUP, newId())
  await expect(unknown).rejects.toThrow('This cook is unavailable or needs review.')
})

test('starting a cook saves the nutrition data of its ingredients with their current amounts', async () => {
  const { reader, download } = recipes
  const [flour] = VERSION.ingredients
  if (!flour) return expect.unreachable()
  const evidence = testFood({
    sourceRevisionId: VERSION_ID,
    ingredientId: 'flour',
    amount: flour.amount,
  })
  const amount = { ...flour.amount, value: 300, text: '300 g' }
  await download({ [newId()]: evidence })
  await download({
    [newId()]: changeOf({ type: 'ingredient', id: 'flour', value: { ...flour, amount } }),
  })
  await reader.startCook(SOUP, sessionId)
  expect((await cooked()).session.foodSnapshots).toMatchObject([
    { ingredientId: 'flour', evidence: { amount, food: { type: 'unknown' } } },
    { ingredientId: 'milk', evidence: null },
  ])
})

test('a cooking entry is recorded only once, and can be changed, removed and restored', async () => {
  const { reader, upload, download } = recipes
  await download({ [SELECTION_ID]: SHOWN })
  const occurrenceId = newId()
  const made = { occurrenceId, occurredAt: '2026-03-01T10:00:00.000Z', note: null }
  const record = () => reader.recordCook(SOUP, { ...onScreen, ...made })
  await record()
  await record()
  await upload()

  const entry = async () => {
    const { state } = await reader.view(SOUP)
    const { content, deletedAt } = state.records.find(({ id }) => id === occurrenceId) ?? {}
    return { ...content, isGone: !!deletedAt }
  }
  const changed = { occurredAt: '2026-02-01T10:00:00.000Z', cookingServings: 2, batchScale: 0.5 }
  const update = (expectedRevision: number) =>
    reader.updateOccurrence(SOUP, { occurrenceId, expectedRevision, ...changed, note: 'Salty' })
  await update(1)
  await expect(update(1)).rejects.toThrow('This cooking entry changed.')
  expect(await entry()).toMatchObject({ ...changed, note: 'Salty' })
  await expect(record()).rejects.toThrow('This cooking entry changed.')

  const change = (type: 'remove' | 'restore') =>
    reader.changeOccurrence(SOUP, { occurrenceId, type })
  await expect(change('restore')).rejects.toThrow('This cooking entry changed.')
  await change('remove')
  expect(await entry()).toMatchObject({ isGone: true })
  await change('restore')
  expect(await entry()).toMatchObject({ ...changed, isGone: false })
})

test('counts how often a recipe was made, and stores the latest date', async () => {
  const { reader, db, write, download } = recipes
  await download({ [SELECTION_ID]: SHOWN })
  const readTimesMade = async () => {
    const row = await db.get<{ state: string | null; state_at: string; attributes: string }>(
      Sql`SELECT state, state_at, attributes FROM entities WHERE id = ?`,
      [SOUP],
    )
    const attributes = JSON.parse(row?.attributes ?? '')
    return row && [recipeMadeCount({ ...row, attributes }), row.state_at?.slice(0, 10) ?? null]
  }
  const noon = (day: string) => `${day}T12:00:00.000Z`
  await reader.startCook(SOUP, sessionId)
  const cook = { recipeId: SOUP, sessionId }
  const olderId = newId()
  await reader.finishCook({
    ...cook,
    sessionRevision: 1,
    occurredAt: noon('2026-03-01'),
    note: null,
  })
  const older = { occurrenceId: olderId, occurredAt: noon('2026-02-01'), note: null }
  await reader.recordCook(SOUP, { ...onScreen, ...older })
  expect(await readTimesMade()).toEqual([2, '2026-03-01'])
  await reader.undoFinish({ ...cook, sessionRevision: 2, note: null })
  expect(await readTimesMade()).toEqual([1, '2026-02-01'])
  const moved = { occurredAt: noon('2026-01-05'), cookingServings: 4, batchScale: 1, note: null }
  await reader.updateOccurrence(SOUP, { occurrenceId: olderId, expectedRevision: 1, ...moved })
  expect(await readTimesMade()).toEqual([1, '2026-01-05'])

  await write(markRecipesMade, [SOUP])
  const today = new Date().toISOString().slice(0, 10)
  await reader.changeOccurrence(SOUP, { occurrenceId: olderId, type: 'remove' })
  expect(await readTimesMade()).toEqual([1, today])
  await reader.changeOccurrence(SOUP, { occurrenceId: olderId, type: 'restore' })
  expect(await readTimesMade()).toEqual([2, today])
  await write(markRecipesNotMade, [SOUP])
  expect(await readTimesMade()).toEqual([1, '2026-01-05'])
  await reader.changeOccurrence(SOUP, { occurrenceId: olderId, type: 'remove' })
  expect(await readTimesMade()).toEqual([0, null])
})

test('a recipe can be cooked while its refused changes wait for review', async () => {
  const { reader, download, upload, db } = recipes
  await download({ [SELECTION_ID]: SHOWN })
  const change = changeOf({ type: 'yield', value: 6 })
  const changes = [{ id: newId(), op: 'upsert' as const, expectedRevision: 0, content: change }]
  await reader.commitDraft(SOUP, { sourceRevisionId: VERSION_ID, changes })
  await upload(REFUSED)
  await reader.startCook(SOUP, sessionId)
  await reader.beginCookAnew(SOUP, sessionId)
  const made = { occurredAt: new Date().toISOString(), note: null }
  await reader.finishCook({ recipeId: SOUP, sessionId, sessionRevision: 2, ...made })
  await reader.recordCook(SOUP, { ...onScreen, ...made, occurrenceId: newId() })
  await upload()
  expect(await db.getAll(Sql`SELECT entity FROM refused_writes`)).toEqual([
    { entity: 'recipe_action' },
  ])
})
