import { servingsWording } from '@fendles/app/parts/recipes/recipeFacts'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { ingredientText, stepText } from '@fendles/core/recipes/shown/recipeText'
import type { IngredientEntry, RecipeOnPage } from './recipePageModel'

export function recipeShareText(title: string, { ingredients, steps }: RecipeOnPage): string {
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

function underTitle(title: string, lines: readonly string[]): string {
  return lines.length === 0 ? '' : [title, ...lines].join('\n')
}

/**
 * Turns a recipe with the person's refused changes into the text of a new note. Includes headings and equipment,
 * because the person may have typed them and no other copy remains.
 */
export function recipeNoteText(title: string, recipe: RecipeOnPage): string {
  const { servings, ingredients, tools } = recipe
  const steps = stepLines(recipe.steps)
  return [
    `# ${title}`,
    ...(servings ? ['', servingsWording(servings.count)] : []),
    ...(ingredients.length > 0 ? ['', RECIPE_WORDING.ingredients] : []),
    ...ingredients.flatMap((entry) =>
      entry.kind === 'group'
        ? ['', `${entry.label}:`]
        : ingredientLines(entry).map((line) => `- ${line}`),
    ),
    ...(tools.length > 0 ? ['', RECIPE_WORDING.equipment] : []),
    ...tools.map(({ name, size }) => `- ${[name, size].filter(Boolean).join(', ')}`),
    ...(steps.length > 0 ? ['', RECIPE_WORDING.steps] : []),
    ...steps,
  ].join('\n')
}

function ingredientLines(entry: IngredientEntry): string[] {
  if (entry.kind === 'group') return []
  const rows = entry.kind === 'row' ? [entry.row] : entry.rows
  return rows.map(ingredientText).filter((line) => line !== '')
}

function stepLines(steps: RecipeOnPage['steps']): string[] {
  return steps
    .map(({ parts }) => stepText(parts))
    .filter((step) => step !== '')
    .map((step, index) => `${index + 1}. ${step}`)
}
