import type { SavedThing } from '@fendles/client/reads/savedThings'
import { ingredientNameOf } from '@fendles/core/recipes/shown/ingredientRows'
import type { ShownRecipe } from '@fendles/core/recipes/shown/shownRecipe'
import { boughtAs } from '@fendles/core/shopping/boughtAs'
import type { RecipeToBuy } from '@fendles/core/shopping/recipesOnList'

/** A recipe as the shopping list takes it. */
export function recipeToBuy(
  { recipe }: ShownRecipe,
  thing: Pick<SavedThing, 'thingId' | 'name'>,
): RecipeToBuy {
  return {
    recipeId: thing.thingId,
    title: thing.name,
    baseServings: recipe.yield,
    ingredients: recipe.ingredients.map((line, index) => ({
      // The keys of the rows, too.
      id: line.id ?? String(index),
      // With all that may keep its amount from following the servings, as on the recipe's page.
      text: [line.text, line.preparation].filter(Boolean).join(', '),
      ...boughtAs({ ...line, name: ingredientNameOf(line) }),
    })),
  }
}
