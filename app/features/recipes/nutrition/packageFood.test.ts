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

test('reads the numbers on a package in the phone’s format', () => {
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

test.each<[string, Partial<TypedPackage>]>([
  ['without a name', { label: ' ' }],
  ['without calories', { calories: '' }],
  ['whose values are for 0 grams', { servingGrams: '0' }],
  ['whose nutrients weigh more than the food', { fat: '95' }],
  ['with kilojoules instead of kilocalories', { calories: '1799' }],
  ['whose values are for a thousand tonnes', { servingGrams: '999999999' }],
])('refuses a package %s', (_, typed) => {
  expect(packageFood({ ...pesto, ...typed }, 'de-DE')).toBeNull()
})
