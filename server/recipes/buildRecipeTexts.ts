import { buildIngredients } from '@fendles/core/recipes/shown/ingredientRows'
import { pageServings } from '@fendles/core/recipes/shown/pageServings'
import { ingredientText, stepText } from '@fendles/core/recipes/shown/recipeText'
import type { ShownRecipe } from '@fendles/core/recipes/shown/shownRecipe'
import { stepPartsOf } from '@fendles/core/recipes/shown/stepWords'
import { recordOf } from '@fendles/core/values/recordOf'
import type { ChatRecipeView } from '@fendles/core/wire/chat'

export type RecipeToFormat = {
  shown: ShownRecipe
  locale: string
  /** The servings and units on the person's screen. By default, the saved servings and the original units. */
  view?: ChatRecipeView
}

export type RecipeTexts = {
  title: string
  servings: number | null
  /** Grouped by part of the recipe, such as "Sauce". `part` is null for ingredients that belong to no part. */
  ingredients: { part: string | null; lines: string[] }[]
  equipment: string[]
  steps: string[]
  notes: string[]
  link: string | null
}

export function buildRecipeTexts({ shown, locale, view }: RecipeToFormat): RecipeTexts {
  const { recipe } = shown
  const { servings, scale } = pageServings(shown, view?.cookingServings)
  const options = { scale, units: view?.units ?? 'original', locale }
  const ingredients: RecipeTexts['ingredients'] = [{ part: null, lines: [] }]
  for (const row of buildIngredients(shown, options)) {
    if (row.kind === 'group') ingredients.push({ part: row.label || null, lines: [] })
    else ingredients.at(-1)?.lines.push(ingredientText(row))
  }
  const { sourceUrl } = recordOf(shown.context.attributes)
  return {
    title: recipe.title,
    servings,
    ingredients: ingredients.filter(({ lines }) => lines.length > 0),
    equipment: 'equipment' in recipe ? recipe.equipment.map(({ text }) => text) : [],
    steps: recipe.steps.map((step) => stepText(stepPartsOf(shown, step, options))),
    notes: ('notes' in recipe && recipe.notes) || [],
    link: typeof sourceUrl === 'string' ? sourceUrl : null,
  }
}
