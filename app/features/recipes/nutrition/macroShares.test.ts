import { expect, test } from 'vitest'
import { macroShares } from './macroShares'

test.each([
  [{ protein: 10, carbs: 10, fat: 10 }, [24, 23, 53]],
  [{ protein: 20, carbs: 50, fat: 10 }, [22, 54, 24]],
  [{ protein: 0, carbs: 0, fat: 0 }, undefined],
  [{ protein: -1, carbs: 5, fat: 5 }, undefined],
])(
  'the shares of protein, carbohydrates and fat in the calories of %o are %j percent',
  (grams, percents) => {
    expect(macroShares(grams)?.map(({ percent }) => percent)).toEqual(percents)
  },
)
