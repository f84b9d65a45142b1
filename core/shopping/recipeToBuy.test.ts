import { expect, test } from 'vitest'
import { recipeLineHoldsUnscalableQuantity } from '../recipes/amounts/amountQuestions'
import { readIngredient } from '../recipes/amounts/readIngredient'
import { testIngredient } from '../recipes/records/testRecords'
import { testRecipe } from '../recipes/shown/testRecipe'
import { recipeToBuy } from './recipeToBuy'

test('doesn’t scale an amount on the shopping list if the recipe’s page doesn’t scale it', () => {
  const texts = ['2 onions, sliced', '200 g beans, from 400 g tins', '4-6 oz fillets', '2 eggs']
  const ingredients = texts.map((text) => {
    const line = readIngredient({ text, group: null }, 'metric')
    return testIngredient(text, line.text, line.amount, line)
  })
  const bought = recipeToBuy(testRecipe({ ingredients })).ingredients
  const isUnscalable = bought.map(
    ({ text, amount }) => amount && recipeLineHoldsUnscalableQuantity({ text, amount }),
  )
  expect(isUnscalable).toEqual(ingredients.map(recipeLineHoldsUnscalableQuantity))
  expect(isUnscalable).toContain(true)
})
