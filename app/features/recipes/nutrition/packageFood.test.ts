/*
 * Checks how typed package values are read and which ones are refused.
 */
import { expect, test } from 'vitest'
import { packageFood, type TypedPackage } from './packageFood'

const pesto: TypedPackage = {
  label: ' Pesto ',
  servingGrams: '100',
  calories: '430',
  fat: '42,5',
  carbs: '6',
  protein: '5',
}

test('accepts numbers typed in the phone’s format, such as “42,5” in German', () => {
  expect(packageFood(pesto, 'de-DE')).toEqual({
    type: 'package',
    label: 'Pesto',
    servingGrams: 100,
    calories: 430,
    fat: 42.5,
    carbs: 6,
    protein: 5,
  })
})

// Each case changes one field of `pesto`, which is valid by itself. Fat of 95 g makes 106 g of
// nutrients, above the 105 g allowed for 100 g, and 1799 is above the 950 kcal allowed.
test.each<[string, Partial<TypedPackage>]>([
  ['a package without a name', { label: ' ' }],
  ['a package without calories', { calories: '' }],
  ['values for 0 grams', { servingGrams: '0' }],
  ['nutrients that weigh more than the food', { fat: '95' }],
  ['kilojoules instead of kilocalories', { calories: '1799' }],
  ['values for a thousand tonnes', { servingGrams: '999999999' }],
])('refuses %s', (_, typed) => {
  expect(packageFood({ ...pesto, ...typed }, 'de-DE')).toBeNull()
})
