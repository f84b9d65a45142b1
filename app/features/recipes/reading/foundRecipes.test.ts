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
  ['as a new recipe', null, compared(), { key: 'leek', sourceOrigin: 'person' }],
  [
    'as a new version of a saved recipe',
    soup,
    compared(),
    { key: 'leek', sourceOrigin: 'person', existingRecipe },
  ],
  ['only if it was chosen', undefined, compared(), null],
  ['only if the saved recipe still exists', gone, compared(), null],
  [
    'only if the person hasn’t removed it',
    null,
    compared({ unavailableReason: 'removed_recipe' }),
    null,
  ],
  ['only after it was compared with the saved recipes', soup, undefined, null],
  ['only if the reading hasn’t changed', soup, { status: 'changed' }, null],
])('saves a found recipe %s', (_, recipeId, comparison, sent) => {
  const targets: FoundRecipeChoices = recipeId === undefined ? {} : { [leekKey]: recipeId }
  const selection = selectionOf(foundRecipes(job, { targets, comparison }), comparison)
  expect(selection).toEqual(sent && { choices: [sent] })
})
