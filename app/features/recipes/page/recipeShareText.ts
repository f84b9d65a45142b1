import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { ingredientText, stepText } from '@fendles/core/recipes/shown/recipeText'
import type { IngredientEntry } from './ingredientEntries'
import type { RecipeOnPage } from './recipePageModel'

type Shared = Pick<RecipeOnPage, 'ingredients' | 'steps'>

export function recipeShareText(title: string, recipe: Shared): string {
  const { ingredients, steps } = recipe
  return [
    collapseWhitespace(title),
    underTitle(
      RECIPE_WORDING.ingredients,
      ingredients.flatMap(ingredientLines).map((line) => `• ${line}`),
    ),
    underTitle(RECIPE_WORDING.steps, stepLines(steps)),
  ]
    .filter((paragraph) => paragraph !== '')
    .join('\n\n')
}

export function ingredientLines(entry: IngredientEntry): string[] {
  if (entry.kind === 'group') return []
  const rows = entry.kind === 'row' ? [entry.row] : entry.rows
  return rows.map(ingredientText).filter((line) => line !== '')
}

export function stepLines(steps: Shared['steps']): string[] {
  return steps
    .map(({ parts }) => stepText(parts))
    .filter((step) => step !== '')
    .map((step, index) => `${index + 1}. ${step}`)
}

function underTitle(title: string, lines: readonly string[]): string {
  return lines.length === 0 ? '' : [title, ...lines].join('\n')
}
