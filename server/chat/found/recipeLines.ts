import type { ThingId } from '@fendles/core/ids/recordId'
import { buildIngredients } from '@fendles/core/recipes/shown/ingredientRows'
import { pageServings } from '@fendles/core/recipes/shown/pageServings'
import { ingredientText, stepText } from '@fendles/core/recipes/shown/recipeText'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import { stepPartsOf } from '@fendles/core/recipes/shown/stepWords'
import type { ChatRecipeView } from '@fendles/core/wire/chat'
import { readSettings } from '../../people/personSettings'
import { storedRecipe } from '../../recipes/storedRecipe'
import type { AccountRows } from '../../storage/accountRows'

type RecipeLines = {
  title: string
  servings: number | null
  ingredients: string[]
  steps: string[]
}

export function recipeLines(
  rows: AccountRows,
  recipeId: ThingId,
  view: ChatRecipeView | undefined,
): RecipeLines | null {
  const shown = storedRecipe(rows, recipeId)
  if (!shown || !isShown(shown)) return null
  const { recipe } = shown
  const { servings, scale } = pageServings(shown, view?.cookingServings)
  const locale = readSettings(rows.db, rows.account).locale ?? 'en'
  const options = { scale, units: view?.units ?? 'original', locale }
  return {
    title: recipe.title,
    servings,
    ingredients: buildIngredients(shown, options).flatMap((row) =>
      row.kind === 'group' ? [] : ingredientText(row),
    ),
    steps: recipe.steps.map((step) => stepText(stepPartsOf(shown, step, options))),
  }
}
