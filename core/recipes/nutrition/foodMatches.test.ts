import { beforeEach, expect, test } from 'vitest'
import { idFrom } from '../../ids/recordId'
import { isSameValue } from '../../values/isSameValue'
import type { FoodMatch } from '../../wire/recipes'
import { loadedRecipe } from '../reader/loadRecipe'
import type { GuardedWrite, RecipeStore, StateRecord } from '../reader/recipeStore'
import type { FoodRecord, NutritionEvidence, RecipeRecordContent } from '../records/recordContents'
import {
  testAmount,
  testChange,
  testFood,
  testIngredient,
  testRecord,
  testSelection,
  testVersion,
} from '../records/testRecords'
import { matchContextOf } from '../service/matchContext'
import { savedFoodFor } from './foodEvidence'
import { applyAutomaticRecipeFoodMatches } from './foodMatches'

const recipeId = idFrom('recipe')
const onion = testIngredient('onion', 'onions', testAmount('2', 2))
const version = testVersion({ ingredients: [onion] })
const food = (id: number): FoodRecord => ({
  id,
  name: 'Onion',
  portions: [{ amount: 1, unit: 'cup', grams: 160 }],
  source: { dataset: 'Table', version: '1', url: '' },
  per100g: { calories: 40, protein: 1, carbs: 9, fat: 0 },
})

let records: StateRecord[]
let writes: GuardedWrite[]

const stored = () => ({
  recipeId,
  context: { name: 'Soup', nameStatus: null, attributes: {}, records: [] },
  state: { records, conflicts: [], groupConflicts: [] },
})
const store = {
  read: async () => stored(),
  async writeGuardedRecords(write: GuardedWrite) {
    writes.push(write)
    for (const { id, content } of write.records) put(id, content)
    return 'op'
  },
} as unknown as RecipeStore

function put(id: string, content: RecipeRecordContent, status: StateRecord['status'] = 'saved') {
  records = records.filter((record) => record.id !== id)
  records.push({ ...testRecord(id, content), status, error: null })
}

beforeEach(() => {
  records = []
  writes = []
  put('version', version)
  put('selection', testSelection(), 'pending')
})

const answer = (match: Partial<FoodMatch> = {}) => ({
  status: 'ready' as const,
  signature: '1',
  foods: [],
  context: { ...matchContextOf(loadedRecipe(stored())) },
  matches: [{ ingredientId: 'onion', index: 0, food: food(1), ...match }],
})
const save = (response = answer()) => applyAutomaticRecipeFoodMatches(store, { recipeId, response })
const foodsNow = () =>
  records.flatMap(({ content }) => (content.kind === 'nutrition_evidence' ? content : []))

test('updates the ingredient’s record when its food is found later', async () => {
  await save(answer({ food: undefined }))
  expect(foodsNow()).toMatchObject([{ foodOrigin: 'automatic', food: { type: 'unknown' } }])
  await save()
  await save()
  expect(foodsNow()).toMatchObject([{ food: { type: 'usda', fdcId: 1 } }])
  expect(writes).toHaveLength(2)
})

test('doesn’t count optional ingredients in the nutrition estimate', async () => {
  put('version', testVersion({ ingredients: [{ ...onion, optional: true }] }))
  await save()
  expect(foodsNow()).toMatchObject([{ food: { fdcId: 1 }, included: false }])
})

test('keeps the person’s choice of food when the amount changes', async () => {
  const chosen = testFood({
    ingredientId: 'onion',
    amount: onion.amount,
    food: { type: 'usda', fdcId: 7, record: food(7) },
  })
  put('food', chosen)
  await save()
  expect(writes).toEqual([])
  const value = { ...onion, amount: testAmount('3', 3) }
  put('change', testChange({ type: 'ingredient', id: 'onion', value }))
  await save()
  expect(foodsNow()).toMatchObject([{ food: { fdcId: 7 }, amount: { value: 3 } }])
})

test('keeps a food when another part of the recipe is corrected', async () => {
  await save()
  put('change', testChange({ type: 'title', value: 'Onion soup' }))
  await save()
  expect(writes).toHaveLength(1)
})

test('doesn’t save foods that were found before the recipe changed', async () => {
  const response = answer()
  put('change', testChange({ type: 'title', value: 'Onion soup' }), 'pending')
  await expect(save(response)).rejects.toThrow('Wait for saved recipe changes')
  put('change', testChange({ type: 'title', value: 'Onion soup' }))
  await expect(save(response)).rejects.toThrow('The recipe changed while')
  expect(writes).toEqual([])
})

const shownRecipe = { versionId: 'version', original: version, personalChanges: [] }
const evidence = (overrides: Partial<NutritionEvidence> = {}) =>
  testFood({ ingredientId: 'onion', amount: onion.amount, ...overrides })
const more = { ...onion, amount: testAmount('3', 3) }

test.each([
  ['uses a saved food for the same amount', onion, [evidence()], 'current'],
  ['adapts a saved food to another amount', more, [evidence()], 'carried'],
  [
    'ignores a saved food if the ingredient’s name has changed',
    { ...more, text: 'leeks' },
    [evidence()],
    undefined,
  ],
  [
    'ignores a saved food from another version of the recipe',
    onion,
    [evidence({ sourceRevisionId: 'other' })],
    undefined,
  ],
  [
    'ignores saved foods if two devices disagree',
    onion,
    [evidence(), evidence({ included: false })],
    undefined,
  ],
  [
    'ignores a saved food from a cooking session with its own changes',
    more,
    [evidence({ sessionChanges: [testChange({ type: 'title', value: 'x' })] })],
    undefined,
  ],
])('%s', (_name, ingredient, contents, state) => {
  const saved = contents.map((content, index) => ({ id: String(index), content }))
  const found = savedFoodFor(ingredient, saved, shownRecipe)
  expect(found?.state).toBe(state)
  if (found) expect(isSameValue(found.content.amount, ingredient.amount)).toBe(true)
})
