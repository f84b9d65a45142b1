import { newId } from '@fendles/core/ids/recordId'
import { recipeLineHoldsUnscalableQuantity } from '@fendles/core/recipes/amounts/amountQuestions'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { testIngredient } from '@fendles/core/recipes/records/testRecords'
import { testRecipe } from '@fendles/core/recipes/shown/testRecipe'
import { expect, test } from 'vitest'
import { recipeToBuy } from './recipeToBuy'

test('doesn’t scale an amount on the shopping list if the recipe’s page doesn’t scale it', () => {
  const texts = ['2 onions, sliced', '200 g beans, from 400 g tins', '4-6 oz fillets', '2 eggs']
  const ingredients = texts.map((text) => {
    const line = readIngredient({ text, group: null }, 'metric')
    return testIngredient(text, line.text, line.amount, line)
  })
  const thing = { thingId: newId(), name: 'Soup' }
  const bought = recipeToBuy(testRecipe({ ingredients }), thing).ingredients
  const isUnscalable = bought.map(
    ({ text, amount }) => amount && recipeLineHoldsUnscalableQuantity({ text, amount }),
  )
  expect(isUnscalable).toEqual(ingredients.map(recipeLineHoldsUnscalableQuantity))
  expect(isUnscalable).toContain(true)
})
