import { servingsWording } from '@fendles/app/parts/recipes/recipeFacts'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { RecipeOnPage } from '../page/recipePageModel'
import { ingredientLines, stepLines } from '../page/recipeShareText'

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
