import { expect, test } from 'vitest'
import { testIngredient, testStep, testVersion } from '../records/testRecords'
import { recipeIssueFieldLabel } from './recipeIssueFieldLabel'

const versions = [
  testVersion(),
  testVersion({
    ingredients: [testIngredient('flour', ' flour '), testIngredient('empty', ' ')],
    steps: ['a', 'b', 'c'].map((id) => testStep(id, 'Stir')),
  }),
]

test.each([
  ['step:c', 'Step 3'],
  ['step:gone', 'Step'],
  ['ingredient:flour', 'flour'],
  ['ingredient:empty', 'Ingredient'],
  ['equipment:gone', 'Equipment'],
  ['steps', 'Instructions'],
  ['yield', 'Servings'],
  ['reading', 'Recipe details'],
])('calls the field %s "%s"', (field, label) => {
  expect(recipeIssueFieldLabel(field, versions)).toBe(label)
})
