/*
 * Checks that rounded percentages add up to 100 and that unusable input gives null.
 */
import { expect, test } from 'vitest'
import { macroShares } from './macroShares'

test('returns the percentages of calories from protein, carbohydrates and fat', () => {
  const percents = (grams: Parameters<typeof macroShares>[0]) =>
    macroShares(grams)?.map(({ percent }) => percent)
  // The energy is 40, 40 and 90 of 170 kcal, or 23.5%, 23.5% and 52.9%. Rounding down gives 98, so
  // fat and then protein, the first of the tied two, get one more.
  expect(percents({ protein: 10, carbs: 10, fat: 10 })).toEqual([24, 23, 53])
  expect(percents({ protein: 20, carbs: 50, fat: 10 })).toEqual([22, 54, 24])
})

test('returns null if there are no calories or a value is negative', () => {
  expect(macroShares({ protein: 0, carbs: 0, fat: 0 })).toBeNull()
  expect(macroShares({ protein: -1, carbs: 5, fat: 5 })).toBeNull()
})
