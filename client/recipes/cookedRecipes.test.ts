import { newId } from '@fendles/core/ids/recordId'
import type { ChangeTarget } from '@fendles/core/recipes/records/recordContents'
import { testChange, testFood, testStep } from '@fendles/core/recipes/records/testRecords'
import { Sql } from '@fendles/core/schema/sql'
import { recipeMadeCount } from '@fendles/core/things/recipeMadeCount'
import { afterEach, beforeEach, expect, test } from 'vitest'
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

let recipes: TestRecipes
beforeEach(async () => {
  recipes = await openTestRecipes()
  await recipes.download({ [VERSION_ID]: VERSION })
})
afterEach(() => recipes.db.close())

const sessionId = newId()
const onScreen = { base: VERSION, personalChanges: [], selection: SHOWN }
const changeOf = (target: ChangeTarget) => testChange(target, VERSION_ID)
const cooked = async () => {
  const view = await recipes.reader.view({ recipeId: SOUP, sessionId })
  if (view.status !== 'ready' || !view.session) throw new Error(view.status)
  return { ...view, session: view.session }
}

test('starting a cook saves the servings on screen, and fails if the recipe on screen is outdated', async () => {
  const { reader, download } = recipes
  await reader.startCook(SOUP, { sessionId, ...onScreen })
  expect(await cooked()).toMatchObject({
    selection: SHOWN,
    session: { currentStepId: 'mix', cookingServings: 4, finishedAt: null },
  })
  await download({ [newId()]: changeOf({ type: 'yield', value: 6 }) })
  const late = reader.startCook(SOUP, { sessionId: newId(), ...onScreen })
  await expect(late).rejects.toThrow('The recipe changed. Open it again before cooking.')
})

test('later changes to a recipe don’t affect a cook, but changes made in the cook do', async () => {
  const { reader, download } = recipes
  await reader.startCook(SOUP, { sessionId, ...onScreen })
  await download({ [newId()]: changeOf({ type: 'step', id: 'boil', value: null }) })
  await reader.updateCook(SOUP, { sessionId, type: 'move', stepId: 'boil' })
  await reader.updateCook(SOUP, {
    sessionId,
    type: 'check',
    stepId: 'mix',
    useId: 'use',
    checked: true,
  })
  expect((await cooked()).session).toMatchObject({
    currentStepId: 'boil',
    checkedUses: [{ stepId: 'mix', ingredientUseId: 'use' }],
  })
  const change = changeOf({ type: 'step', id: 'boil', value: null })
  await reader.updateCook(SOUP, { sessionId, type: 'change', change })
  expect(await cooked()).toMatchObject({
    recipe: { steps: [{ id: 'mix' }] },
    session: { currentStepId: 'mix', sessionChangesRevision: 1 },
  })
  const selection = { ...SHOWN, cookingServings: 8, batchScale: 2 }
  await reader.changeCookServings(SOUP, { sessionId, selection })
  expect((await cooked()).session.batchScale).toBe(2)
  const mismatched = { ...selection, batchScale: 3 }
  await expect(
    reader.changeCookServings(SOUP, { sessionId, selection: mismatched }),
  ).rejects.toThrow('do not agree')
})

test('an open cook takes over a correction of how many servings the recipe makes', async () => {
  const { reader, download } = recipes
  await reader.startCook(SOUP, { sessionId, ...onScreen })
  await reader.updateCook(SOUP, { sessionId, type: 'move', stepId: 'boil' })
  await download({ [newId()]: changeOf({ type: 'yield', value: 6 }) })
  const selection = { ...SHOWN, cookingServings: 3, batchScale: 0.5 }
  await reader.changeCookServings(SOUP, { sessionId, selection })
  expect(await cooked()).toMatchObject({
    recipe: { yield: 6 },
    session: { currentStepId: 'boil', cookingServings: 3, batchScale: 0.5 },
  })
})

test('restarting a cook uses the current recipe, and isn’t possible after finishing', async () => {
  const { reader, download } = recipes
  await reader.startCook(SOUP, { sessionId, ...onScreen })
  await reader.updateCook(SOUP, { sessionId, type: 'move', stepId: 'boil' })
  await download({
    [newId()]: changeOf({ type: 'step', id: 'mix', value: testStep('mix', 'Whisk.') }),
  })
  const { personalChanges } = await cooked()
  const current = { ...onScreen, sessionId, personalChanges }
  await reader.beginCookAnew(SOUP, current)
  expect(await cooked()).toMatchObject({
    recipe: { steps: [{ text: 'Whisk.' }, {}] },
    session: { currentStepId: 'mix', sessionChangesRevision: 0 },
  })

  const { sessionRow } = await cooked()
  const cook = { recipeId: SOUP, sessionId, sessionRevision: sessionRow?.revision ?? 0 }
  await reader.endCook({ ...cook, endedAt: '2026-03-01T10:00:00.000Z' })
  const restart = reader.beginCookAnew(SOUP, current)
  await expect(restart).rejects.toThrow('Start a new cook after finishing.')
  const step = reader.updateCook(SOUP, { sessionId, type: 'restart' })
  await expect(step).rejects.toThrow('This cook is already finished.')
  const unknown = reader.updateCook(SOUP, { sessionId: newId(), type: 'restart' })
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
  const view = await reader.view({ recipeId: SOUP })
  const { personalChanges } = view
  await reader.startCook(SOUP, { ...onScreen, sessionId, personalChanges })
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
  expect(await record()).toMatchObject({ status: 'queued' })
  expect(await record()).toEqual({ status: 'already_recorded' })
  await upload()

  const entry = async () => {
    const { state } = await reader.view({ recipeId: SOUP })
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
  const { reader, db, write } = recipes
  const readTimesMade = async () => {
    const row = await db.get<{ state: string | null; state_at: string; attributes: string }>(
      Sql`SELECT state, state_at, attributes FROM entities WHERE id = ?`,
      [SOUP],
    )
    const attributes = JSON.parse(row?.attributes ?? '')
    return row && [recipeMadeCount({ ...row, attributes }), row.state_at?.slice(0, 10) ?? null]
  }
  const noon = (day: string) => `${day}T12:00:00.000Z`
  await reader.startCook(SOUP, { sessionId, ...onScreen })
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
  await reader.startCook(SOUP, { sessionId, ...onScreen })
  await reader.beginCookAnew(SOUP, { sessionId, ...onScreen })
  const made = { occurredAt: new Date().toISOString(), note: null }
  await reader.finishCook({ recipeId: SOUP, sessionId, sessionRevision: 2, ...made })
  await reader.recordCook(SOUP, { ...onScreen, ...made, occurrenceId: newId() })
  await upload()
  expect(await db.getAll(Sql`SELECT entity FROM refused_writes`)).toEqual([
    { entity: 'recipe_action' },
  ])
})
