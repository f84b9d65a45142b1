import type { ThingId } from '@fendles/core/ids/recordId'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import type { ChatRecipeView } from '@fendles/core/wire/chat'
import { readSettings } from '../../people/personSettings'
import { buildRecipeTexts, type RecipeTexts } from '../../recipes/buildRecipeTexts'
import { storedRecipe } from '../../recipes/storedRecipe'
import type { AccountRows } from '../../storage/accountRows'

type RecipeLines = Pick<RecipeTexts, 'title' | 'servings' | 'steps'> & { ingredients: string[] }

export function recipeLines(
  rows: AccountRows,
  recipeId: ThingId,
  view: ChatRecipeView | undefined,
): RecipeLines | null {
  const shown = storedRecipe(rows, recipeId)
  if (!shown || !isShown(shown)) return null
  const locale = readSettings(rows.db, rows.account).locale ?? 'en'
  const { ingredients, ...texts } = buildRecipeTexts({ shown, locale, view })
  return { ...texts, ingredients: ingredients.flatMap(({ lines }) => lines) }
}
