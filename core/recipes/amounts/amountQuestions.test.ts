import { expect, test } from 'vitest'
import { testAmount } from '../records/testRecords'
import {
  recipeAmountCanBeMultiplied,
  recipeAmountHoldsUnscalableQuantity,
  recipeAmountIsOnlyWords,
  recipeAmountWordsHoldANumeral,
  recipeLineHoldsUnscalableQuantity,
} from './amountQuestions'
import { readIngredient } from './readIngredient'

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
])('classifies the amount "$text"', (amount, holds) => {
  expect(questions.filter((question) => question(amount))).toEqual(holds)
})

test.each([
  ['大さじ2 醤油', true],
  ['Saft von 1 Zitrone', true],
  ['1 cup flour, plus a 400 g tin of beans', false],
  ['eine Zwiebel', true],
  ['2/3 cloves garlic', true],
  ['8 pack hot dog buns', true],
  ['2pots yogurt', true],
  ['150 g pasta per person', false],
  ['1 tsp salt per pound of meat', false],
  ['twenty five prunes', true],
  ['٢ بيض', true],
  ['un peu de sel', false],
  ['1 cup less 2 tbsp flour', false],
  ['500 g to 1 kg beef', false],
  ['2% milk', false],
  ['00 flour', false],
  ['V8 juice', false],
  ['1 cup 2% milk', false],
])('a number in "%s" can’t be scaled: %s', (text, isUnscalable) => {
  const line = readIngredient({ text, group: null }, 'us')
  expect(recipeLineHoldsUnscalableQuantity(line)).toBe(isUnscalable)
})
