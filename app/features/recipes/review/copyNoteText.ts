import { servingsWording } from '@fendles/app/parts/recipes/recipeFacts'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { RecipeOnPage } from '../page/recipePageModel'
import { recipeLines } from '../page/recipeShareText'

/** A recipe as the text of a note, from which it can be read again. */
export function copyNoteText(title: string, recipe: RecipeOnPage): string {
  const { ingredients, steps } = recipeLines(recipe)
  const { servings } = recipe
  return [
    `# ${title}`,
    ...(servings ? ['', servingsWording(servings.count)] : []),
    ...(ingredients.length > 0 ? ['', RECIPE_WORDING.ingredients] : []),
    ...ingredients.map((line) => `- ${line}`),
    ...(steps.length > 0 ? ['', RECIPE_WORDING.steps] : []),
    ...steps.map((step, at) => `${at + 1}. ${step}`),
  ].join('\n')
}
