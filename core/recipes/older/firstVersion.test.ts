/*
 * Checks how recipes stored in an older form are read and turned into a first version.
 * `readOlderRecipe` keeps the lines it can read and reports whether anything was unreadable, and
 * `firstVersionOf` returns null rather than a version with gaps.
 */
import { expect, test } from 'vitest'
import { idFrom, type ThingId } from '../../ids/recordId'
import { firstVersionOf } from './firstVersion'
import { readOlderRecipe } from './readOlderRecipe'

const fieldsOf = (attributes: unknown) => ({
  recipeId: idFrom<ThingId>('recipe'),
  name: 'Bread',
  attributes,
})

test.each([
  ['salt', null, null, 'salt'],
  ['2 cups flour', 2, 'cups', '2 cups'],
  ['2 1/2 cups flour', 2.5, 'cups', '2.5 cups'],
  ['1½ cups flour, sifted', 1.5, 'cups', '1.5 cups'],
  ['flour', 0.5, '', '0.5'],
  ['2 eggs', 2, '', '2 eggs'],
  // These texts say more than the stored quantity and unit, or something different, so the whole
  // text is used as the amount.
  ['2 cups flour, plus more', 2, 'cups', '2 cups flour, plus more'],
  ['1 cup milk or 2 cups water', 1, 'cup', '1 cup milk or 2 cups water'],
  ['2 cups flour (300 g)', 2, 'cups', '2 cups flour (300 g)'],
  ['3 cups flour', 2, 'cups', '3 cups flour'],
  ['2 cupsful', 2, 'cups', '2 cupsful'],
])('reads the amount of "%s"', (text, qty, unit, expected) => {
  const { ingredients, unreadable } = readOlderRecipe(
    fieldsOf({ ingredients: [{ text, qty, unit }] }),
  )
  // A stored quantity and unit are written out anew, so "2 1/2 cups" becomes "2.5 cups".
  expect(ingredients[0]?.amount.text).toBe(expected)
  expect(unreadable).toBe(false)
})

// Each row ends with the number of lines kept and whether something was unreadable. The number 5
// is dropped, but the salt with a negative quantity stays as a line.
test.each<[string, unknown, number, boolean]>([
  [
    'ingredients as texts and objects',
    { ingredients: ['salt', { text: 'flour' }], servings: null },
    2,
    false,
  ],
  ['a number among its ingredients', { ingredients: ['salt', 5] }, 1, true],
  ['a text instead of a list', { ingredients: 'salt' }, 0, true],
  ['a negative quantity', { ingredients: [{ text: 'salt', qty: -1 }] }, 1, true],
  ['zero servings', { ingredients: ['salt'], servings: 0 }, 1, true],
  ['a text for servings', { servings: '4' }, 0, true],
  ['no attributes', null, 0, false],
])('reads what it can of an older recipe with %s', (_what, attributes, lines, unreadable) => {
  const older = readOlderRecipe(fieldsOf(attributes))
  expect([older.ingredients.length, older.unreadable]).toEqual([lines, unreadable])
  if (unreadable || lines === 0) expect(versionOf(attributes)).toBeNull()
})

test('creates the same first version on every device, with stable line ids', () => {
  const attributes = { ingredients: ['salt', 'salt', 'flour'], steps: ['Bake'], servings: 0.5 }
  const first = versionOf(attributes)
  // The clone has equal contents but is another object, as on a second device.
  expect(versionOf(structuredClone(attributes))).toEqual(first)
  expect(first?.selection.content).toMatchObject({
    sourceRevisionId: first?.version.id,
    cookingServings: 0.5,
    portion: { kind: 'servings', amount: 0.5 },
  })
  const ids = idsOf(first)
  // Two salts, the flour and the step: equal lines still need ids of their own.
  expect(new Set(ids).size).toBe(4)
  const longer = versionOf({ ...attributes, ingredients: ['oil', ...attributes.ingredients] })
  // Adding oil at the top must not change the other ids, so they can't depend on a line's position
  // in the list.
  expect(idsOf(longer).slice(1)).toEqual(ids)
})

test('creates no version if a step is too long', () => {
  expect(versionOf({ steps: ['x'.repeat(1e6)] })).toBeNull()
})

function versionOf(attributes: unknown) {
  return firstVersionOf(fieldsOf(attributes))
}

function idsOf(first: ReturnType<typeof versionOf>) {
  const { ingredients = [], steps = [] } = first?.version.content ?? {}
  // Ingredients come before steps, so `slice(1)` above removes just the oil.
  return [...ingredients, ...steps].map(({ id }) => id)
}
