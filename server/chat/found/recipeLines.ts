import type { ThingId } from '@fendles/core/ids/recordId'
import { buildIngredients } from '@fendles/core/recipes/shown/ingredientRows'
import { pageServings } from '@fendles/core/recipes/shown/pageServings'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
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

/** A recipe as currently shown on its page, with amounts for the chosen number of servings. */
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
  const units = view?.units ?? 'original'
  const ingredients = buildIngredients(shown, { scale, units, locale }).map((row) =>
    row.kind === 'group' ? '' : `${row.amount} ${row.name}${row.preparation ?? ''}`.trim(),
  )
  const steps = recipe.steps.map(({ text }) => text)
  return { title: recipe.title, servings, ingredients: ingredients.filter(Boolean), steps }
}
