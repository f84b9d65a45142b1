import { expect, test } from 'vitest'
import { servingsDown, servingsNumber, servingsUp } from './servingSteps'

test('changes servings by one, with a half as the only step below one', () => {
  expect([2.5, 1.5, 1, 0.75, 0.5].map(servingsDown)).toEqual([1.5, 1, 0.5, 0.5, 0.5])
  expect([0.5, 0.75, 1, 2.5].map(servingsUp)).toEqual([1, 1, 2, 3.5])
})

test('writes half a serving as ½, and other fractions as decimals', () => {
  expect([0.5, 2, 1.5, 1 / 3].map(servingsNumber)).toEqual(['½', '2', '1.5', '0.33'])
})
