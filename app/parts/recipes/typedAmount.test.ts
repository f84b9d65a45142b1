import { displayRecipeAmount } from '@fendles/core/recipes/amounts/displayRecipeAmount'
import { formatRecipeAmount } from '@fendles/core/recipes/amounts/formatRecipeAmount'
import { expressionParts } from '@fendles/core/recipes/amounts/quantityExpression'
import type { Amount } from '@fendles/core/recipes/records/recordContents'
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import { typedAmount } from './typedAmount'

function readAs(text: string, locale: string): Amount {
  const typed = typedAmount(text, locale)
  if (typed.status === 'invalid') throw new Error(`“${text}” can’t be read.`)
  return typed.value
}

test.each([
  ['1,5 kg', 'en', 1.5],
  ['1.5 kg', 'de', 1.5],
  ['1,000 kg', 'en', 1000],
  ['1.000 kg', 'de', 1000],
  ['1 000 g', 'en', 1000],
  ['1 500 g', 'fr', 1500],
  ['0,0 kg', 'en', null],
  // Ambiguous: one item of 500 g, or 1500 g.
  ['1 500 g', 'en', null],
])('reads %j on a phone in %s as %s', (text, locale, value) => {
  const typed = typedAmount(text, locale)
  expect(typed.status === 'ok' ? typed.value.value : null).toBe(value)
})

function doubled(text: string): string | null {
  const { status, amount } = displayRecipeAmount(readAs(text, 'en-US'), 2, 'original')
  return status === 'original' ? formatRecipeAmount(amount, 'en-US', { kitchen: true }) : null
}

test.each([
  ['1-1/2 cups', '3 cups'],
  ['1 lb + 8 oz', '3 lb'],
  ['1 cup plus 2 tbsp', '2 cups + 4 tbsp'],
  ['1 or 2', '2–4'],
  ['about 250 g', 'about 500 g'],
  ['200 g (7 oz)', '400 g'],
  ['1 cup packed', '2 cups packed'],
  ['2 large', '4 large'],
  ['an', '2'],
  ['a large', '2 large'],
  ['2 x 400 g tins', '4 × 400 g tins'],
  ['.5 l', '1 l'],
  ['half a dozen', '12'],
])('doubles %j to %j', (text, twice) => {
  expect(doubled(text)).toBe(twice)
})

test.each(['1 cup (125 g)', '2 and 3 small ones', '1, and half a'])('doesn’t double %j', (text) => {
  expect(doubled(text)).toBeNull()
})

const number = fc.oneof(
  fc.constantFrom('1', '½', '1½', '1 1/2', '2-3/4', '1/8', '1 and 1/3', '⅙', 'one', 'half a'),
  fc.integer({ min: 1, max: 99_999 }).map(String),
  fc.integer({ min: 1, max: 9999 }).map((hundredths) => String(hundredths / 100)),
)
const unit = fc.constantFrom(
  '',
  'g',
  'kg',
  'ml',
  'cups',
  'T',
  'Tbsp',
  'fl oz',
  'lb',
  'cloves',
  'large',
  'EL',
  'tsk',
  'c. à soupe',
  'cucharadas',
)
const measure = fc.tuple(number, unit).map((parts) => parts.join(' ').trim())
const amounts = fc.oneof(
  measure,
  measure.map((text) => `about ${text}`),
  fc.tuple(number, fc.constantFrom('-', ' to ', ' or '), measure).map((parts) => parts.join('')),
  fc
    .tuple(measure, fc.constantFrom(' + ', ' plus ', ', and '), measure)
    .map((parts) => parts.join('')),
  fc
    .tuple(fc.integer({ min: 1, max: 20 }), measure, fc.constantFrom('tin', 'jars'))
    .map(([count, size, packed]) => `${count} x ${size} ${packed}`),
  fc
    .tuple(number, fc.constantFrom('tin', 'cans'), fc.integer({ min: 2, max: 999 }))
    .map(([count, packed, size]) => `${count} ${packed} (${size} g each)`),
  fc.integer({ min: 1, max: 999 }).map((size) => `${size} g tin`),
  fc.constantFrom('a dozen', 'a pinch', 'to taste', '1 cup packed'),
)

test.each(['en-US', 'de-DE'])('reads a formatted amount as the same amount, in %s', (locale) => {
  const format = (amount: Amount) => formatRecipeAmount(amount, locale, { exactFractions: true })
  const numbers = ({ value, upperValue, unit, expression }: Amount) =>
    expression
      ? expressionParts(expression).map((part) => [part.value, part.unit])
      : [value, upperValue, unit]
  return fc.assert(
    fc.property(amounts, (text) => {
      const typed = typedAmount(
        locale === 'de-DE' ? text.replace(/(\d)\.(\d)/g, '$1,$2') : text,
        locale,
      )
      fc.pre(typed.status === 'ok')
      const reread = readAs(format(typed.value), locale)
      expect([format(reread), numbers(reread)]).toEqual([format(typed.value), numbers(typed.value)])
    }),
    { numRuns: 2000 },
  )
})
