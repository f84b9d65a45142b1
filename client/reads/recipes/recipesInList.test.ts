import { idFrom, type NoteId, type ThingId } from '@fendles/core/ids/recordId'
import {
  testChange,
  testIngredient,
  testSelection,
  testVersion,
} from '@fendles/core/recipes/records/testRecords'
import { notes } from '@fendles/core/schema/notes'
import { named_things } from '@fendles/core/schema/noteTables'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import { addRows, GONE, noteRow, rowTimes } from '../../database/testRows'
import { readOnce } from '../makeRead'
import { recipeIngredients, recipeIngredientsRead } from './recipeIngredients'
import { unparsedRecipes, unparsedRecipesRead } from './unparsedRecipes'

let db: TestLibrary
beforeAll(async () => {
  db = await openTestLibrary()
})
afterAll(() => db.close())

test('lists recipes that are still being read or couldn’t be read', async () => {
  await addRows(db, notes, [noteRow({ id: 'menu' }), noteRow({ id: 'old', status: 'archived' })])
  const namedRecipe = (id: string, overrides: object = {}) => ({
    id,
    item_id: idFrom<NoteId>('menu'),
    kind: 'recipe',
    said_as: id,
    status: 'looking',
    ...rowTimes,
    ...overrides,
  })
  await addRows(db, named_things, [
    namedRecipe('soup'),
    namedRecipe('tart', { status: 'none', said_as: ' ', match: { title: 'Lemon tart' } }),
    namedRecipe('saved', { entity_id: idFrom<ThingId>('recipe') }),
    namedRecipe('only a page', { status: 'found' }),
    namedRecipe('removed', { verdict: 'removed' }),
    namedRecipe('gone', GONE),
    namedRecipe('in the archive', { item_id: idFrom<NoteId>('old') }),
    namedRecipe('a book', { kind: 'book' }),
  ])
  const recipes = unparsedRecipes(await readOnce(db, unparsedRecipesRead()))
  expect(
    recipes
      .map((recipe) => [
        recipe.name,
        recipe.noteId,
        'hasReadingFailed' in recipe && recipe.hasReadingFailed,
      ])
      .sort(),
  ).toEqual([
    ['Lemon tart', 'menu', true],
    ['soup', 'menu', false],
  ])
})

test('reads the ingredients of a recipe’s selected version, with the person’s changes', async () => {
  const record = (id: string, content: object, overrides: object = {}) => ({
    id,
    user_id: TEST_USER,
    recipe_id: idFrom<ThingId>('soup'),
    revision: 1,
    content,
    ...rowTimes,
    ...overrides,
  })
  const versionWith = (...foods: string[]) =>
    testVersion({ ingredients: foods.map((food) => testIngredient(food, food)) })
  const added = (food: string) =>
    testChange({ type: 'ingredient', id: food, value: testIngredient(food, food) })
  await addRows(db, recipe_records, [
    record('older', versionWith('cream')),
    record('version', versionWith('leeks', 'milk')),
    record('chosen', testSelection()),
    record('added', added('oat milk')),
    record('no longer added', added('butter'), GONE),
    record('removed', testChange({ type: 'ingredient', id: 'milk', value: null })),
  ])
  const ingredients = recipeIngredients(await readOnce(db, recipeIngredientsRead()))
  expect(ingredients).toEqual(new Map([['soup', ['leeks', 'oat milk']]]))
})
