import { newId } from '@fendles/core/ids/recordId'
import { nutritionOf } from '@fendles/core/recipes/reader/nutritionOf'
import { liveRecordsOf } from '@fendles/core/recipes/records/liveRecords'
import { testChange, testFood, testIngredient } from '@fendles/core/recipes/records/testRecords'
import { matchContextOf } from '@fendles/core/recipes/service/matchContext'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { FoodMatches, ReadingAnswer, ReadingJob } from '@fendles/core/wire/recipes'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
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
})
afterEach(() => recipes.db.close())

/** A food from a nutrition database. The calories of an ingredient are those of the food it is matched to. */
const FLOUR = {
  id: 1,
  name: 'Flour',
  source: { dataset: 'Foods', version: '1', url: '' },
  portions: [],
  per100g: { calories: 364, protein: 10, carbs: 76, fat: null },
}

async function foundFoods(): Promise<FoodMatches> {
  const context = matchContextOf(await recipes.reader.view(SOUP)) ?? {}
  const matches = [{ ingredientId: 'flour', index: 0, food: FLOUR }]
  return { status: 'ready', signature: 's', context, foods: [FLOUR], matches }
}

function chooseFood() {
  const [ingredient = expect.unreachable()] = VERSION.ingredients
  const seen = { sourceRevisionId: VERSION_ID, ingredient, personalChanges: [] }
  return recipes.reader.saveIngredientFood(SOUP, { ...seen, food: { type: 'unknown' } })
}

test('looks up the foods of a recipe only once, even if two screens ask at the same time', async () => {
  const { reader, upload, download } = recipes
  const matchFoods = vi.fn(foundFoods)
  const estimate = (force = false) =>
    reader.estimateNutrition(SOUP, { network: { matchFoods }, force })
  const state = () => reader.automaticNutritionState(SOUP)
  expect(await estimate()).toBe('waiting')
  await download({ [VERSION_ID]: VERSION, [SELECTION_ID]: SHOWN })

  matchFoods.mockResolvedValueOnce({ status: 'consent_required' })
  expect([await estimate(), await estimate()]).toEqual(['consent', 'consent'])
  expect(await state()).toMatchObject({ status: 'consent' })
  matchFoods.mockResolvedValueOnce({ status: 'changed' })
  expect(await estimate(true)).toBe('changed')
  expect(await state()).toMatchObject({ status: 'consent' })
  matchFoods.mockClear()

  const both = [estimate(true), estimate(true)]
  expect(await state()).toMatchObject({ status: 'running' })
  expect(await Promise.all(both)).toEqual(['done', 'done'])
  expect(matchFoods).toHaveBeenCalledTimes(1)
  expect(await state()).toEqual({ status: 'waiting', improvable: 0 })
  await upload()
  expect(await state()).toEqual({ status: 'done', improvable: 2 })
  expect(await estimate()).toBe('done')
  expect(matchFoods).toHaveBeenCalledTimes(1)
  matchFoods.mockRejectedValueOnce(new TypeError('No network.'))
  expect(await estimate(true)).toBe('failed')
})

test('if another device looked up the foods first, looks them up again only after the recipe changes', async () => {
  const { reader, upload, download } = recipes
  const matchFoods = vi.fn(foundFoods)
  const estimate = () => reader.estimateNutrition(SOUP, { network: { matchFoods } })
  await download({ [VERSION_ID]: VERSION, [SELECTION_ID]: SHOWN })
  expect(await estimate()).toBe('done')
  // The server already has the other device’s foods.
  await upload(REFUSED)
  expect(await reader.automaticNutritionState(SOUP)).toMatchObject({ status: 'done' })
  await estimate()
  expect(matchFoods).toHaveBeenCalledTimes(1)

  await download({ [newId()]: VERSION })
  expect(await estimate()).toBe('done')
  expect(matchFoods).toHaveBeenCalledTimes(2)
})

test('looks up a food for a renamed ingredient, even if the person chose one for its earlier name', async () => {
  const { reader, upload, download } = recipes
  await download({ [VERSION_ID]: VERSION, [SELECTION_ID]: SHOWN })
  await chooseFood()
  const value = testIngredient('flour', 'lentils')
  await download({ [newId()]: testChange({ type: 'ingredient', id: 'flour', value }, VERSION_ID) })
  await upload()
  expect(await reader.estimateNutrition(SOUP, { network: { matchFoods: foundFoods } })).toBe('done')
  const { state } = await reader.view(SOUP)
  const foods = liveRecordsOf(state.records, 'nutrition_evidence')
  expect(foods.find(({ content }) => content.ingredientId === 'flour')?.content).toMatchObject({
    foodOrigin: 'automatic',
    food: { type: 'usda' },
  })
})

test('foods that the server has deleted can be chosen and looked up again', async () => {
  const { reader, upload, download, db } = recipes
  const estimate = () => reader.estimateNutrition(SOUP, { network: { matchFoods: foundFoods } })
  await download({ [VERSION_ID]: VERSION, [SELECTION_ID]: SHOWN })
  await estimate()
  await upload()
  await db.execute(Sql`UPDATE recipe_records SET deleted_at = updated_at, revision = revision + 1
    WHERE content ->> '$.kind' = 'nutrition_evidence'`)
  await chooseFood()
  await upload()
  expect(await estimate()).toBe('done')
  const { state } = await reader.view(SOUP)
  expect(liveRecordsOf(state.records, 'nutrition_evidence')).toHaveLength(2)
})

test('calculates a recipe’s calories from the foods and amounts of its ingredients', async () => {
  const { reader, download } = recipes
  const [flour] = VERSION.ingredients
  if (!flour) return expect.unreachable()
  const record = { ...FLOUR, per100g: { ...FLOUR.per100g, fat: 1 } }
  const food = { type: 'usda', fdcId: 1, record } as const
  const evidence = testFood({
    sourceRevisionId: VERSION_ID,
    ingredientId: 'flour',
    amount: flour.amount,
    food,
  })
  await download({ [VERSION_ID]: VERSION, [SELECTION_ID]: SHOWN, [newId()]: evidence })
  const calories = async () => {
    const view = await reader.view(SOUP)
    const found = view.status === 'ready' ? nutritionOf(view) : null
    return found?.status === 'ready' ? found.batch.calories : found
  }
  expect(await calories()).toBe(728)
  const amount = { ...flour.amount, value: 300, text: '300 g' }
  const target = { type: 'ingredient', id: 'flour', value: { ...flour, amount } } as const
  await download({ [newId()]: testChange(target, VERSION_ID) })
  expect(await calories()).toBe(1092)
})

test('remembers the latest request to read the source, even if it got no answer', async () => {
  const { reader } = recipes
  const answers: ((answer: ReadingAnswer) => void)[] = []
  const readSource = () => new Promise<ReadingAnswer>((resolve) => answers.push(resolve))
  const start = (requestId: string, network = { readSource }) =>
    reader.startSourceJob(SOUP, { requestId, itemId: newId(), network })
  const [first, second] = [start('first'), start('second')]
  await expect.poll(() => answers.length).toBe(2)
  expect(await reader.sourceReading(SOUP)).toEqual({ status: 'reading', requestId: 'second' })
  const jobId = newId()
  answers[1]?.({ status: 'already_running', jobId })
  await second
  answers[0]?.({ status: 'not_found' })
  await first
  const kept = { status: 'already_running', jobId, requestId: 'second' }
  expect(await reader.sourceReading(SOUP)).toEqual(kept)

  const job = {
    jobId,
    status: 'ready' as const,
    issues: [],
    error: null,
    recipes: [],
  } satisfies ReadingJob
  const network = { sourceJob: vi.fn(async (): Promise<ReadingJob> => job) }
  const late = reader.refreshSourceJob(SOUP, { jobId: newId(), network })
  await expect(late).rejects.toThrow('A newer source reading is already selected.')
  expect(network.sourceJob).not.toHaveBeenCalled()
  await reader.refreshSourceJob(SOUP, { jobId, network })
  expect(await reader.sourceReading(SOUP)).toEqual({ ...job, requestId: 'second' })

  const noNetwork = { readSource: () => Promise.reject(new TypeError('No network.')) }
  await expect(start('third', noNetwork)).rejects.toThrow('No network.')
  const unknown = { status: 'request_unknown', requestId: 'third' }
  expect(await reader.sourceReading(SOUP)).toEqual(unknown)
  await recipes.store.setLocal(['source-reading', SOUP], '{"status":"reading","requestId":"third"}')
  expect(await reader.sourceReading(SOUP)).toEqual(unknown)
})

test('creates the first version of a recipe that has none, unless the recipe is empty or invalid', async () => {
  const { reader, write } = recipes
  const noteId = newId()
  const fill = (attributes: object) =>
    write((ctx) => ctx.bulk(() => ctx.update(things, SOUP, { attributes })))
  const adoptOlder = vi.fn(async () => ({ status: 'changed' }) as const)
  const adopt = () => reader.adoptOlder(SOUP, { adoptOlder })
  const problem = 'Review the older recipe fields before saving a version.'
  await expect(adopt()).rejects.toThrow(problem)
  await fill({ steps: [3] })
  await expect(reader.prepareOlder(SOUP, noteId)).rejects.toThrow(problem)
  await fill({ servings: 6 })
  expect(await adopt()).toEqual({ status: 'changed' })

  await reader.prepareOlder(SOUP, noteId)
  const prepared = await reader.view(SOUP)
  expect(prepared).toMatchObject({ status: 'ready', selection: { cookingServings: 6 } })
  await reader.prepareOlder(SOUP, noteId)
  expect(await reader.view(SOUP)).toEqual(prepared)
})

test('remembers how far the person has scrolled in a recipe', async () => {
  const { reader } = recipes
  expect(await reader.readingPosition(SOUP)).toBeNull()
  await reader.setReadingPosition(SOUP, 320.5)
  expect(await reader.readingPosition(SOUP)).toBe(320.5)
})
