import { expect, test } from 'vitest'
import { testAmount } from '../records/testRecords'
import {
  recipeAmountCanBeMultiplied,
  recipeAmountHoldsUnscalableQuantity,
  recipeAmountIsOnlyWords,
  recipeAmountWordsHoldANumeral,
} from './amountQuestions'

const questions = [
  recipeAmountCanBeMultiplied,
  recipeAmountHoldsUnscalableQuantity,
  recipeAmountIsOnlyWords,
  recipeAmountWordsHoldANumeral,
]

test.each([
  [testAmount('2 cups', 2, 'cup'), [recipeAmountCanBeMultiplied]],
  [testAmount('2 large', 2), [recipeAmountHoldsUnscalableQuantity]],
  [testAmount('a pinch', null), [recipeAmountIsOnlyWords]],
  [
    testAmount('1-2 tins', null),
    [recipeAmountHoldsUnscalableQuantity, recipeAmountIsOnlyWords, recipeAmountWordsHoldANumeral],
  ],
  [testAmount(' ', null), []],
])('what holds for $text', (amount, holds) => {
  expect(questions.filter((question) => question(amount))).toEqual(holds)
})
