import { expect, test } from 'vitest'
import { recipeCookingVersion, withValidFinishedWeight } from './recipeCookingVersion'
import { selectRecipeServings } from './recipeServings'
import { savedChange, testChange, testSelection } from './testRecords'

const weight = { grams: 900, batchScale: 1, recipeVersion: '' }

const choose = (servings: number, recipeYield: number | null) =>
  selectRecipeServings(testSelection({ finishedWeight: weight }), recipeYield, servings)

test.each([
  [0.5, 4, { batchScale: 0.125, portion: { kind: 'servings', amount: 0.5 }, finishedWeight: null }],
  [3, 3, { batchScale: 1, portion: { kind: 'servings', amount: 1 }, finishedWeight: weight }],
  [3, 2, { batchScale: 1.5, finishedWeight: null }],
])(
  'chooses to cook %d servings of a recipe that makes %d, and to eat at most one',
  (servings, recipeYield, selection) => {
    expect(choose(servings, recipeYield)).toMatchObject({ status: 'ready', selection })
  },
)

test.each([
  ['less than half a serving', 0.4, 4, 'invalid'],
  ['infinitely many servings', Number.POSITIVE_INFINITY, 4, 'invalid'],
  ['a batch that is too large', 1e12, 1e-9, 'invalid'],
  ['servings of a recipe that doesn’t say how many it makes', 4, null, 'unknown_yield'],
  ['servings of a recipe that makes none', 4, 0, 'unknown_yield'],
])('refuses to choose %s', (_what, servings, recipeYield, status) => {
  expect(choose(servings, recipeYield).status).toBe(status)
})

test('ignores the weight of the finished dish after the recipe or batch size has changed', () => {
  const change = savedChange('title', testChange({ type: 'title', value: 'Stew' }))
  const [before, after] = [[], [change]]
  const version = { sourceRevisionId: 'version', sessionChanges: [] }
  const recipeVersion = recipeCookingVersion({ ...version, batchScale: 1, personalChanges: before })

  const selection = testSelection({ finishedWeight: { ...weight, recipeVersion } })
  expect(withValidFinishedWeight(selection, before)).toEqual(selection)
  expect(withValidFinishedWeight(selection, after).finishedWeight).toBeNull()
  expect(withValidFinishedWeight({ ...selection, batchScale: 2 }, before).finishedWeight).toBeNull()
})
