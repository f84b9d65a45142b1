import { servingsWording } from '@fendles/app/parts/recipes/recipeFacts'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { ingredientText, stepText, withStepTime } from '@fendles/core/recipes/shown/recipeText'
import type { IngredientEntry, RecipeOnPage } from './recipePageModel'

/** Includes the servings, because the amounts are those for the servings chosen on the page. */
export function recipeShareText(title: string, recipe: RecipeOnPage): string {
  const { servings, ingredients, steps } = recipe
  return paragraphs(
    collapseWhitespace(title),
    servingsWording(servings?.count),
    underTitle(
      RECIPE_WORDING.ingredients,
      ingredients.flatMap(ingredientLines).map((line) => `• ${line}`),
    ),
    underTitle(RECIPE_WORDING.steps, stepLines(steps)),
  )
}

const paragraphs = (...texts: (string | null)[]) => texts.filter(Boolean).join('\n\n')

function underTitle(title: string, lines: readonly string[]): string {
  return lines.length === 0 ? '' : [title, ...lines].join('\n')
}

/**
 * Turns a recipe with the person's refused changes into the text of a new note. Includes headings, equipment and what
 * they wrote about cooking it, because no other copy remains.
 */
export function recipeNoteText(
  { servings, ingredients, tools, steps }: RecipeOnPage,
  cookNotes: Iterable<string>,
): string {
  return paragraphs(
    servingsWording(servings?.count),
    underTitle(
      RECIPE_WORDING.ingredients,
      ingredients.flatMap((entry) =>
        entry.kind === 'group'
          ? ['', ...(entry.label ? [`${entry.label}:`] : [])]
          : ingredientLines(entry).map((line) => `- ${line}`),
      ),
    ),
    underTitle(
      RECIPE_WORDING.equipment,
      tools.map(({ name, size }) => `- ${[name, size].filter(Boolean).join(', ')}`),
    ),
    underTitle(RECIPE_WORDING.steps, stepLines(steps)),
    underTitle(RECIPE_WORDING.notes, [...cookNotes]),
  )
}

function ingredientLines(entry: IngredientEntry): string[] {
  if (entry.kind === 'group') return []
  const rows = entry.kind === 'row' ? [entry.row] : entry.rows
  return rows.map(ingredientText).filter((line) => line !== '')
}

function stepLines(steps: RecipeOnPage['steps']): string[] {
  return steps
    .map(({ parts, timer }) => withStepTime(stepText(parts), timer?.seconds))
    .filter((step) => step !== '')
    .map((step, index) => `${index + 1}. ${step}`)
}
