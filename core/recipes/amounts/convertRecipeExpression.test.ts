import { expect, test } from 'vitest'
import type { QuantityExpression, QuantityPart } from '../records/recordContents'
import { convertRecipeExpression } from './convertRecipeExpression'
import { formatRecipeExpression } from './formatRecipeExpression'
import { addUpMeasures, scaleRecipeExpression } from './quantityExpression'

function part(value: number, unit: string | null = null): QuantityPart {
  return { value, unit, text: [value, unit].filter(Boolean).join(' ') }
}
const measure = (value: number, unit: string | null): QuantityExpression => ({
  kind: 'measure',
  part: part(value, unit),
})
const range = (lower: QuantityPart, upper?: QuantityPart): QuantityExpression => ({
  kind: 'range',
  lower,
  upper,
})
const cans: QuantityExpression = {
  kind: 'package',
  count: part(2),
  size: part(400, 'g'),
  packageName: 'can',
}
const format = (expression: QuantityExpression | null) =>
  expression && formatRecipeExpression(expression, 'en-US', { kitchen: true, converted: true })

test.each([
  [measure(1, 'cup'), '1 cup', '235 ml'],
  [measure(5, 'cups'), '5 cups', '1.2 l'],
  [measure(200, 'ml'), '¾ cup', '200 ml'],
  [measure(15, 'ml'), '1 tbsp', '15 ml'],
  [measure(500, 'g'), '1 lb 2 oz', '500 g'],
  [measure(1, 'lb'), '1 lb', '455 g'],
  [measure(3, 'g'), '3 g', '3 g'],
  [measure(350, '°F'), '350°F', '175°C'],
  [measure(200, '°C'), '390°F', '200°C'],
  [measure(9, 'in'), '9 in', '23 cm'],
  [measure(0.25, 'in'), '¼ in', '6 mm'],
  [measure(20, 'cm'), '8 in', '20 cm'],
  [measure(3, 'mm'), '⅛ in', '3 mm'],
  [measure(3, 'cloves'), '3 cloves', '3 cloves'],
  [range(part(1, 'tbsp'), part(2, 'tbsp')), '1–2 tbsp', '1–2 tbsp'],
  [range(part(200, 'ml'), part(250, 'ml')), '¾–1 cup', '200–250 ml'],
  [range(part(400, 'g'), part(500, 'g')), '14–18 oz', '400–500 g'],
  // Not "710 ml–1.2 l"
  [range(part(3, 'cups'), part(5, 'cups')), '3–5 cups', '710–1,185 ml'],
  [range(part(350, '°F'), part(375, '°F')), '350–375°F', '175–190°C'],
  [range(part(2, 'cups')), '2 cups–?', '475 ml–?'],
  [{ kind: 'sum', parts: [part(1, 'cup'), part(2, 'tbsp')] }, '1 cup + 2 tbsp', '235 ml + 2 tbsp'],
  [cans, '2 × 14 oz cans', '2 × 400 g cans'],
] as [QuantityExpression, string, string][])(
  'writes an amount as "$1" in US units and "$2" in metric units',
  (expression, us, metric) => {
    const options = { volumeConvention: 'us' } as const
    expect(format(convertRecipeExpression(expression, { ...options, system: 'us' }))).toBe(us)
    expect(format(convertRecipeExpression(expression, { ...options, system: 'metric' }))).toBe(
      metric,
    )
  },
)

test.each([
  ['a cup of unknown size', measure(1, 'cup')],
  ['zero', measure(0, 'lb')],
  [
    'a sum that contains a cup of unknown size',
    { kind: 'sum', parts: [part(1, 'lb'), part(1, 'cup')] },
  ],
  ['words', { kind: 'unknown', text: 'some' }],
] as [string, QuantityExpression][])('can’t convert %s', (_what, expression) => {
  const options = { system: 'metric', volumeConvention: null } as const
  expect(convertRecipeExpression(expression, options)).toBeNull()
})

test('needs more cans for more servings, not larger ones', () => {
  const twice = scaleRecipeExpression(cans, 2)
  expect(twice && format(twice)).toBe('4 × 400 g cans')
})

test('can’t scale an amount by zero, or an amount of zero', () => {
  expect(scaleRecipeExpression(cans, 0)).toBeNull()
  expect(scaleRecipeExpression(measure(0, 'g'), 2)).toBeNull()
})

test.each([
  [[part(1, 'lb'), part(5, 'oz')], '1 lb 5 oz'],
  [[part(455, 'g'), part(140, 'g')], '595 g'],
  [[part(1, 'cup'), part(2, 'tbsp')], '1 cup + 2 tbsp'],
  [[part(2), part(1)], '3'],
])('adds up to "$1"', (parts, text) => {
  expect(format(addUpMeasures({ kind: 'sum', parts }))).toBe(text)
})

test.each([
  [{ value: 236.59, unit: 'ml', text: '1 heaped cup' }, '235 ml heaped'],
  [{ value: 3, unit: 'cup', text: '1½ cups' }, '3 cups'],
  [{ value: 4, unit: null, text: '2 large', numberText: '2' }, '4 large'],
  [{ value: 235, unit: 'ml', text: '8 fl. oz.' }, '235 ml'],
  [{ value: 1, unit: 'splash', text: 'a splash' }, '1 splash (a splash)'],
  [{ value: 175, unit: '°C', text: '350 degrees F' }, '175°C'],
])('replaces a number and its unit, and keeps other words: "$1"', (changed, text) => {
  expect(format({ kind: 'measure', part: changed })).toBe(text)
})

test('writes ≈ directly before an estimated amount', () => {
  const qualifiers = [
    { position: 'after' as const, text: 'packed' },
    { position: 'before' as const, text: 'generous' },
  ]
  const expression = { ...measure(120, 'g'), qualifiers }
  expect(formatRecipeExpression(expression, 'en-US', { estimated: true })).toBe(
    'generous ≈ 120 g packed',
  )
})
