import { expect, test } from 'vitest'
import { macroShares } from './macroShares'

test.each([
  [{ protein: 10, carbs: 10, fat: 10 }, [24, 23, 53]],
  [{ protein: 20, carbs: 50, fat: 10 }, [22, 54, 24]],
])(
  'divides the calories of %o among protein, carbohydrates and fat: %j percent',
  (grams, percents) => {
    expect(macroShares(grams)?.map(({ percent }) => percent)).toEqual(percents)
  },
)

test('has no shares without calories, or if a value is negative', () => {
  expect(macroShares({ protein: 0, carbs: 0, fat: 0 })).toBeNull()
  expect(macroShares({ protein: -1, carbs: 5, fat: 5 })).toBeNull()
})
