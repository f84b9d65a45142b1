import type { FoundRecipeChoices } from '@fendles/client/recipes/readingChoices'
import { idFrom, type ThingId } from '@fendles/core/ids/recordId'
import type { ReadingChoices } from '@fendles/core/wire/recipes'
import { expect, test } from 'vitest'
import { foundRecipes, selectionOf } from './foundRecipes'

const [soup, gone] = [idFrom<ThingId>('soup'), idFrom<ThingId>('gone')]
const candidate = { recipeKey: 'leek', sourceOrigin: 'person' } as const
const saved = { recipeId: soup, title: 'Soup', expected: 'as seen' }
const job = { recipes: [{ key: 'leek', title: 'Leek soup', sourceOrigin: 'person' as const }] }
const leekKey = '["person","leek"]'

const compared = (overrides: object = {}): ReadingChoices => ({
  status: 'ready',
  jobRevision: 2,
  candidates: [{ candidate, savedRecipes: [saved], ...overrides }],
})
const existingRecipe = { recipeId: soup, expected: 'as seen', candidate, jobRevision: 2 }

test.each<[string, ThingId | null | undefined, ReadingChoices | undefined, object | null]>([
  [
    'a found recipe can be saved as a new recipe',
    null,
    compared(),
    { key: 'leek', sourceOrigin: 'person' },
  ],
  [
    'a found recipe can be saved as a new version of a saved recipe',
    soup,
    compared(),
    { key: 'leek', sourceOrigin: 'person', existingRecipe },
  ],
  ['nothing is saved if no recipe was chosen', undefined, compared(), null],
  ['nothing is saved if the chosen saved recipe no longer exists', gone, compared(), null],
  [
    'a found recipe can’t be saved as new if the person had removed it before',
    null,
    compared({ unavailableReason: 'removed_recipe' }),
    null,
  ],
  [
    'nothing is saved before the server has compared the found recipe with saved ones',
    soup,
    undefined,
    null,
  ],
  ['nothing is saved if the found recipes are out of date', soup, { status: 'changed' }, null],
])('%s', (_, recipeId, comparison, sent) => {
  const targets: FoundRecipeChoices = recipeId === undefined ? {} : { [leekKey]: recipeId }
  const selection = selectionOf(foundRecipes(job, { targets, comparison }), comparison)
  expect(selection).toEqual(sent && { choices: [sent] })
})
