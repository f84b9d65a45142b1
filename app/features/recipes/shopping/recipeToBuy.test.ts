import { newId } from '@fendles/core/ids/recordId'
import { recipeLineHoldsUnscalableQuantity } from '@fendles/core/recipes/amounts/amountQuestions'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { testIngredient } from '@fendles/core/recipes/records/testRecords'
import { testRecipe } from '@fendles/core/recipes/shown/testRecipe'
import { expect, test } from 'vitest'
import { recipeToBuy } from './recipeToBuy'

test('keeps an amount fixed on the shopping list if it is fixed on the recipe’s page', () => {
  const texts = ['2 onions, sliced', '200 g beans, from 400 g tins', '4-6 oz fillets', '2 eggs']
  const ingredients = texts.map((text) => {
    const line = readIngredient({ text, group: null }, 'metric')
    return testIngredient(text, line.text, line.amount, line)
  })
  const thing = { thingId: newId(), name: 'Soup' }
  const bought = recipeToBuy(testRecipe({ ingredients }), thing).ingredients
  const isFixed = bought.map(
    ({ text, amount }) => amount && recipeLineHoldsUnscalableQuantity({ text, amount }),
  )
  expect(isFixed).toEqual(ingredients.map(recipeLineHoldsUnscalableQuantity))
  expect(isFixed).toContain(true)
})
