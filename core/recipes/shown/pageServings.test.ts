import { expect, test } from 'vitest'
import { testAmount, testIngredient } from '../records/testRecords'
import { pageServings } from './pageServings'
import { savedRecord, testRecipe } from './testRecipe'

const flour = testIngredient('flour', '200 g flour', testAmount('200 g', 200, 'g'))
const salt = testIngredient('salt', 'a pinch of salt', testAmount('a pinch', null))
const tins = testIngredient('tins', '1-2 tins of beans', testAmount('1-2 tins', null))

const chosenServings = (cookingServings: number | null, batchScale: number) =>
  savedRecord('selection', {
    kind: 'selection',
    sourceRevisionId: 'version',
    cookingServings,
    batchScale,
    portion: null,
    finishedWeight: null,
  })

test.each([
  [
    'uses the recipe’s own servings if none were chosen',
    { ingredients: [flour] },
    [],
    { adjustable: true, servings: 4, scale: 1 },
  ],
  [
    'uses the chosen servings',
    { ingredients: [flour, salt] },
    [chosenServings(6, 1.5)],
    { adjustable: true, servings: 6, scale: 1.5 },
  ],
  [
    'scales a recipe even if one amount can’t be scaled',
    { ingredients: [flour, tins] },
    [chosenServings(8, 2)],
    { adjustable: true, servings: 8, scale: 2 },
  ],
  [
    'doesn’t scale a recipe if no amount can be scaled',
    { ingredients: [tins] },
    [chosenServings(8, 2)],
    { adjustable: false, servings: 4, scale: 1 },
  ],
  [
    'scales a recipe without known servings by its batch size',
    { yield: null, ingredients: [flour] },
    [chosenServings(null, 3)],
    { adjustable: true, servings: null, scale: 3 },
  ],
])('%s', (_case, version, records, expected) => {
  expect(pageServings(testRecipe(version, records))).toEqual(expected)
})

test('shows newly chosen servings before they are saved', () => {
  const recipe = testRecipe({ ingredients: [flour] }, [chosenServings(6, 1.5)])
  expect(pageServings(recipe, 2)).toEqual({ adjustable: true, servings: 2, scale: 0.5 })
})
