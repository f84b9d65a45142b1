import { expect, test } from 'vitest'
import type { Amount } from '../records/recordContents'
import { testAmount } from '../records/testRecords'
import { displayRecipeAmount } from './displayRecipeAmount'
import { formatRecipeAmount } from './formatRecipeAmount'
import type { RecipeUnits } from './recipeUnitsSetting'

const us = (text: string, value: number | null, unit: string | null = null): Amount => ({
  ...testAmount(text, value, unit),
  volumeConvention: 'us',
})
const range = (text: string, value: number, upperValue: number, unit: string | null): Amount => ({
  ...us(text, value, unit),
  upperValue,
})
const eggs: Amount = {
  ...us('2 large', 2),
  expression: { kind: 'measure', part: { value: 2, unit: null, text: '2 large', numberText: '2' } },
}
const part = (value: number, unit: string | null) => ({
  value,
  unit,
  text: [value, unit].filter(Boolean).join(' '),
})
const beef: Amount = {
  ...us('1 lb 5 oz', null),
  expression: { kind: 'sum', parts: [part(1, 'lb'), part(5, 'oz')] },
}
const cans: Amount = {
  ...us('1 × 14.5 oz can', 1, 'can'),
  expression: { kind: 'package', count: part(1, null), size: part(14.5, 'oz'), packageName: 'can' },
}

test.each([
  ['metric', 1, us('1 cup', 1, 'cup'), '235 ml', 'converted'],
  ['metric', 2, us('1 lb', 1, 'lb'), '905 g', 'converted'],
  ['metric', 1, us('about 1/2 cup', 0.5, 'cup'), 'about 120 ml', 'converted'],
  ['metric', 1, us('2 tbsp', 2, 'tbsp'), '2 tbsp', 'original'],
  // Cups differ between countries, and this recipe's country isn't known.
  ['metric', 1, testAmount('1 cup', 1, 'cup'), '1 cup', 'unavailable'],
  ['metric', 1, range('1-2 lb', 1, 2, 'lb'), '455–905 g', 'converted'],
  ['metric', 1, range('1/4-1 inch', 0.25, 1, 'inch'), '6 mm–2½ cm', 'converted'],
  ['metric', 1, us('1.5 kg', 1.5, 'kg'), '1.5 kg', 'original'],
  ['metric', 1, beef, '595 g', 'converted'],
  ['us', 2, beef, '2 lb 10 oz', 'original'],
  ['us', 1, cans, '1 × 14½ oz can', 'original'],
  ['metric', 2, cans, '2 × 410 g cans', 'converted'],
  ['us', 1, us('500 g', 500, 'g'), '1 lb 2 oz', 'converted'],
  ['us', 0.5, us('1 l', 1, 'l'), '2 cups', 'converted'],
  ['us', 1, us('100 ml', 100, 'ml'), '7 tbsp', 'converted'],
  ['us', 3, us('2 cloves', 2, 'cloves'), '6 cloves', 'original'],
  ['original', 1.5, us('1 cup', 1, 'cup'), '1½ cups', 'original'],
  ['original', 1 / 3, range('2 to 3', 2, 3, null), '⅔–1', 'original'],
  ['original', 1 / 2, range('1/4-1/3 cup', 1 / 4, 1 / 3, 'cup'), '⅛ cup', 'original'],
  ['original', 2, eggs, '4 large', 'original'],
  ['metric', 2, eggs, '4 large', 'original'],
  // No measuring cup is smaller than ⅛ cup.
  ['original', 1 / 3, us('1/4 cup', 0.25, 'cup'), '1⅓ tbsp', 'original'],
  ['original', 1 / 6, testAmount('about 1 tbsp', 1, 'tbsp'), 'about ½ tsp', 'original'],
  ['us', 0.5, range('1/8 to 1/4 cup', 0.125, 0.25, 'cup'), '1–2 tbsp', 'original'],
  ['original', 0.5, us('1/4 cup', 0.25, 'cup'), '⅛ cup', 'original'],
  // Words that aren't a unit can't be scaled, unless the amount has an `expression`.
  ['original', 2, us('2 large', 2), '2 large', 'unavailable'],
  ['original', 2, us('to taste', null), 'to taste', 'unavailable'],
  // Some faulty pages print "null" as an amount.
  ['original', 2, us('null', null), '', 'unavailable'],
  // Typed in a form, so without original words.
  ['original', 2, us('', 200, 'g'), '400 g', 'original'],
  ['original', 0, us('1 cup', 1, 'cup'), '1 cup', 'unavailable'],
] as [RecipeUnits, number, Amount, string, string][])(
  'in %s units, times %d, shows an amount as "$3"',
  (units, scale, source, text, status) => {
    const shown = displayRecipeAmount(source, scale, units)
    const converted = shown.status === 'converted'
    expect([
      formatRecipeAmount(shown.amount, 'en-US', { source, converted, kitchen: true }),
      shown.status,
    ]).toEqual([text, status])
  },
)

test('converts a stick to grams only if it is butter', () => {
  const stick = us('1 stick', 1, 'stick')
  const inMetric = (name: string) => displayRecipeAmount(stick, 1, 'metric', { name }).amount
  expect(inMetric('unsalted butter, soft')).toMatchObject({ unit: 'g', upperValue: null })
  expect(inMetric('cinnamon, or butter')).toMatchObject({ unit: 'stick' })
})

test('gives a reason why “1-2 tins” can’t be scaled, but none for “a pinch”', () => {
  expect(displayRecipeAmount(us('1-2 tins', null), 1, 'metric').reason).toBe('complex_amount')
  expect(displayRecipeAmount(us('a pinch', null), 1, 'metric').reason).toBeUndefined()
})

test.each([
  [us('1 1/2 cups', 1.5, 'cup'), { exactFractions: true }, '1½ cups'],
  [us('1 1/2 cups', 1.5, 'cup'), {}, '1.5 cups'],
  [{ ...us('1/2 tsp', 0.5, 'tsp'), estimated: true }, { kitchen: true }, '≈ ½ tsp'],
  [us('a  scant 2 cups', 2, 'cup'), {}, 'a scant 2 cups'],
  // If the words and the numbers disagree about a range, the words are shown.
  [range('2 cups', 2, 3, 'cup'), {}, '2 cups'],
  [us('2-3 cups', 2, 'cup'), {}, '2-3 cups'],
])('writes the amount "$text" as "$2"', (amount, options, text) => {
  expect(formatRecipeAmount(amount, 'en-US', options)).toBe(text)
})
