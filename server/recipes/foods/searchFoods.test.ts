/*
 * Runs searches on the real food tables and checks which food comes first, or that none is found.
 */
import { expect, test } from 'vitest'
import { foods } from './foods'
import { searchFoods } from './searchFoods'

// "courgettes" must lead to Zucchini through `byName`, because the displayed name doesn't contain
// it.
test.each([
  ['onions', 'Onion'],
  ['courgettes', 'Zucchini'],
  ['ＢＵＴＴＥＲ', 'Butter'],
  ['creme fraiche', 'Sour cream'],
  ['gruye', 'Gruyère'],
  ['large eggs', 'Egg'],
  ['skinless chicken thighs', 'Chicken thigh'],
  ['butter', 'Butter'],
  ['but', 'Butter'],
  ['unsalted but', 'Unsalted butter'],
])('the first food for %j is %s', async (query, name) => {
  expect(searchFoods(await foods(), query)[0]?.name).toBe(name)
})

test.each(['zzz', ' '])('finds no food for %j', async (query) => {
  expect(searchFoods(await foods(), query)).toEqual([])
})
