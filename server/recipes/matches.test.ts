import { idFrom, newId } from '@fendles/core/ids/recordId'
import { findNameAtEnd } from '@fendles/core/recipes/amounts/findNameAtEnd'
import { loadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { recipeRecordOf } from '@fendles/core/recipes/records/recipeRecordOf'
import {
  testAmount,
  testIngredient,
  testSelection,
  testVersion,
} from '@fendles/core/recipes/records/testRecords'
import { isMatchOf } from '@fendles/core/recipes/service/matchContext'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { paths } from '@fendles/core/wire/paths'
import {
  artMatchesSchema,
  foodMatchesSchema,
  foodSearchAnswerSchema,
} from '@fendles/core/wire/recipes'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { accountRows } from '../storage/accountRows'
import { startTestServer, type TestServer } from '../testServer'
import { foods } from './foods/foods'
import { writeRecipeRecord } from './recipeRecords'

let server: TestServer

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

const now = '2026-03-01T10:00:00.000Z'
const cup = testAmount('1 cup', 1, 'cup')

async function savedRecipe(name: string) {
  const person = await server.person(name)
  const rows = accountRows(server.context.db, person.userId)
  const id = newId()
  const times = { created_at: now, updated_at: now }
  rows.save(things, { id, kind: 'recipe', name: 'Soup', normalized_name: 'soup', ...times })
  const version = newId()
  const content = testVersion({
    ingredients: [
      testIngredient('a', 'large onions, chopped', testAmount('2', 2)),
      testIngredient('b', 'egg noodles', cup),
      testIngredient('c', 'snail slime', cup),
      testIngredient('d', 'salmon', testAmount('2', 2)),
    ],
    equipment: [{ id: 'e', text: 'large cast-iron skillet', origin: 'source', size: null }],
  })
  writeRecipeRecord({ rows, now }, id, { id: version, content })
  const selection = testSelection({ sourceRevisionId: version })
  writeRecipeRecord({ rows, now }, id, { id: newId(), content: selection })
  const loaded = loadedRecipe({
    recipeId: id,
    context: { name: 'Soup', nameStatus: null, attributes: {}, records: [] },
    state: {
      records: rows
        .where(recipe_records, Sql`"recipe_id" = ?`, id)
        .flatMap((row) => recipeRecordOf(row) ?? [])
        .map((record) => ({ ...record, status: 'saved' as const, error: null })),
      conflicts: [],
      groupConflicts: [],
    },
  })
  return { person, id, loaded }
}

test('finds foods and drawings for a recipe’s lines without using AI', async () => {
  const { person, id, loaded } = await savedRecipe('anna')
  const ask = async (path: string) => (await person.ask(path, { method: 'POST', body: {} })).json()

  const found = foodMatchesSchema.parse(await ask(paths.thing.recipeMatches(id)))
  if (found.status !== 'ready') throw new Error(found.status)
  expect(isMatchOf(loaded, found.context)).toBe(true)
  expect(found.matches).toMatchObject([
    { ingredientId: 'a', food: { name: 'Onion' } },
    { ingredientId: 'b', food: { name: 'Pasta' }, portionIndex: 0, standIn: true },
    { ingredientId: 'd', food: { name: 'Salmon' }, typicalGramsEach: 198 },
  ])

  const drawn = artMatchesSchema.parse(await ask(paths.thing.recipeArt(id)))
  if (drawn.status !== 'ready') throw new Error(drawn.status)
  expect(isMatchOf(loaded, drawn.context)).toBe(true)
  expect(drawn.ingredients.map(({ art }) => art)).toEqual(['red-onion', null, null, 'salmon'])
  expect(drawn.equipment).toMatchObject([{ art: 'frying-pan', image: { width: 144 } }])
})

test('refuses access to another person’s recipe', async () => {
  const { id } = await savedRecipe('anna')
  const ben = await server.person('ben')
  for (const path of [paths.thing.recipeMatches(id), paths.thing.recipeArt(id)]) {
    const answer = await ben.ask(path, { method: 'POST', body: {} })
    expect([answer.status, await answer.json()]).toEqual([404, { status: 'not_found' }])
  }
  expect((await ben.ask(paths.thing.recipeArt(idFrom('x')), { method: 'POST' })).status).toBe(404)
})

test.each([
  ['oliv', 'Olive oil'],
  ['cheese cream', 'Cream cheese'],
  ['  MACK ', 'Mackerel'],
])('searching for %j finds %s', async (query, name) => {
  const person = await server.person('anna')
  const path = `${paths.thing.searchFoods}?q=${encodeURIComponent(query)}`
  const found = foodSearchAnswerSchema.parse(await (await person.ask(path)).json()).foods
  expect(found.map((food) => food.name)).toContain(name)
})

test('every food has a unique id, and calories that match its nutrients', async () => {
  const all = (await foods()).all.map(({ food }) => food)
  expect(all.every(({ id }) => typeof id === 'number')).toBe(true)
  expect(new Set(all.map(({ id }) => id)).size).toBe(all.length)
  const odd = all.filter(({ per100g: { calories, protein, carbs, fat, fiber } }) => {
    const made = 4 * (protein ?? 0) + 4 * (carbs ?? 0) + 9 * (fat ?? 0)
    const least = made - 3 * (fiber ?? 0)
    const margin = Math.max(40, 0.2 * made)
    return (calories ?? -1) < least - margin || (calories ?? -1) > made + margin
  })
  // Alcohol also has calories. Carbs in cocoa and baking powder have fewer than 4 calories a gram.
  const names = odd.map(({ name }) => name).sort()
  expect(names).toEqual(['Baking powder', 'Cocoa', 'Red wine', 'Vanilla', 'White wine'])
  expect(all.flatMap(({ portions }) => portions).every(({ grams }) => grams > 0)).toBe(true)
})

test.each([
  ['Garlic cloves, minced', 'Garlic', true],
  ['extra-virgin olive oil', 'Olive oil', true],
  ['fresh basil leaves', 'Basil', true],
  ['parmesan (grated), plus extra to serve', 'Parmesan', true],
  ['spaghetti or linguine', 'Pasta', true],
  ['freshly ground black pepper', 'Black pepper', true],
  ['peanut butter', 'Peanut butter', true],
  // "Macadamia" could make it another food, so the match isn't exact.
  ['macadamia milk', 'Milk', false],
])('the food in %j is %s', async (line, name, isExact) => {
  const found = findNameAtEnd(line, (await foods()).byName)
  expect(found && [found.named.name, found.isExact]).toEqual([name, isExact])
})

test.each(['mixed herbs', ''])('finds no food in %j', async (line) => {
  expect(findNameAtEnd(line, (await foods()).byName)).toBeNull()
})
