import { newId } from '@fendles/core/ids/recordId'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { type CookedRecipe, cookedRecipe } from '@fendles/core/recipes/reader/cookedRecipe'
import type { CookingSession, IngredientLine } from '@fendles/core/recipes/records/recordContents'
import {
  testAmount,
  testChange,
  testIngredient,
  testSelection,
  testSession,
  testStep,
  testVersion,
} from '@fendles/core/recipes/records/testRecords'
import { buildIngredients } from '@fendles/core/recipes/shown/ingredientRows'
import { savedRecord } from '@fendles/core/recipes/shown/testRecipe'
import { expect, test } from 'vitest'
import { changedIngredient } from './changedIngredient'
import { cookSteps } from './cookSteps'

const flour = testIngredient('flour', 'flour', testAmount('200 g', 200, 'g'))
const VERSION = testVersion({
  ingredients: [flour, testIngredient('salt', 'salt', testAmount('a pinch', null))],
  steps: [
    testStep('mix', 'mix them.', {
      ingredientUses: [
        { id: 'all', ingredientId: 'flour', amount: flour.amount },
        { id: 'some', ingredientId: 'salt', amount: null },
      ],
    }),
    testStep('bake', 'Bake for 8 to 10 minutes.', { durationSeconds: 480 }),
    { ...testStep('', 'A step without an id isn’t shown.'), id: null },
  ],
})
const OPTIONS = { units: 'metric', locale: 'en' } as const

/** A recipe for four, cooked for six. */
function cookOf(
  overrides: Partial<CookingSession> = {},
  { version = VERSION, cookingServings = 6 } = {},
): CookedRecipe {
  const records = [
    savedRecord('version', version),
    savedRecord('selection', testSelection({ cookingServings })),
    savedRecord('cook', testSession(overrides)),
  ]
  const context = { name: 'Buns', nameStatus: 'auto' as const, attributes: {}, records: [] }
  const state = { records, conflicts: [], groupConflicts: [] }
  const cook = cookedRecipe({ recipeId: newId(), context, state }, 'cook')
  if (!cook) throw new Error('No cook')
  return cook
}

test('shows each step with its timer and the ingredients for the chosen servings', () => {
  const checkedUses = [{ stepId: 'mix', ingredientUseId: 'all' }]
  expect(cookSteps(cookOf({ checkedUses }), OPTIONS)).toMatchObject([
    {
      parts: [{ text: 'Mix them.' }],
      amounts: [
        { amount: '300 g', name: 'flour', isTicked: true },
        { amount: '', name: 'salt', isTicked: false },
      ],
      timer: null,
    },
    { id: 'bake', timer: { seconds: 480, upperSeconds: 600 } },
  ])
})

test.each([
  ['450 g', 'flour', '450 g', 'flour'],
  ['1 kg', 'flour', '1 kg', 'flour'],
  ['300 g', 'rye flour', '300 g', 'rye flour'],
  ['a little', 'flour', '', 'flour, a little'],
  ['3 cups', 'flour (390 g)', '390 g', 'flour'],
])(
  'doesn’t scale “%s %s” if it was typed while cooking',
  (typedAmount, typedName, amount, name) => {
    const typed = { amount: typedAmount, name: typedName }
    const cook = cookOf()
    const [row] = buildIngredients(cook, { ...OPTIONS, scale: 1.5 })
    if (row?.kind !== 'ingredient') return expect.unreachable()
    const value = changedIngredient(cook, row, { ...OPTIONS, typed })
    const change = testChange({ type: 'ingredient', id: 'flour', value })
    const [step] = cookSteps(cookOf({ sessionChanges: [change] }), OPTIONS)
    expect(step?.amounts[0]).toMatchObject({ amount, name })
  },
)

test.each([
  ['1 turkey (12-14 lb)', 0.5, '½|turkey (6–7 lb)', 'large turkey (6–7 lb)'],
  ['1 stick butter', 1, '115 g|butter', 'margarine'],
  ['2 chicken breasts (8 oz)', 2, '2|chicken breasts (8 oz)', 'turkey breasts'],
])('renames “%s” without changing its amount', (text, scale, before, name) => {
  const { cook, row } = rowOf(readLine(text), scale)
  expect(`${row.amount}|${row.name}`).toBe(before)
  const changed = changedIngredient(cook, row, { ...OPTIONS, typed: { ...row, name } })
  expect(changed && rowOf(changed, scale).row).toMatchObject({ amount: row.amount, name })
})

test('a new amount also replaces the one in the name', () => {
  const { cook, row } = rowOf(readLine('2 cups rice (10 oz)'))
  const changed = changedIngredient(cook, row, { ...OPTIONS, typed: { ...row, amount: '3 cups' } })
  expect(changed?.text).toBe('rice')
})

function readLine(text: string): IngredientLine {
  const read = readIngredient({ text, group: null }, 'us')
  return testIngredient('line', read.text, read.amount, read)
}

function rowOf(line: IngredientLine, scale = 1) {
  const version = testVersion({ ingredients: [line, flour] })
  const cook = cookOf({}, { version, cookingServings: 4 * scale })
  const [row] = buildIngredients(cook, { ...OPTIONS, scale })
  return row?.kind === 'ingredient' ? { cook, row } : expect.unreachable()
}

test.each([
  ['an ingredient with an unreadable amount', { amount: '2,5,0 g', name: 'flour' }],
  ['an ingredient without a name', { amount: '300 g', name: ' ' }],
])('refuses %s', (_which, typed) => {
  const row = { key: 'flour', amount: '300 g', name: 'flour' }
  expect(changedIngredient(cookOf(), row, { ...OPTIONS, typed })).toBeNull()
})
