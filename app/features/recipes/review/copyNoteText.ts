import { servingsWording } from '@fendles/app/parts/recipes/recipeFacts'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { RecipeOnPage } from '../page/recipePageModel'
import { ingredientLines, stepLines } from '../page/recipeShareText'

/**
 * A recipe as the text of a note, from which it can be read again. Includes section headings and equipment, because
 * the person may have typed them and this is the only copy of their version.
 */
export function copyNoteText(title: string, recipe: RecipeOnPage): string {
  const { servings, ingredients, tools } = recipe
  const steps = stepLines(recipe.steps)
  return [
    `# ${title}`,
    ...(servings ? ['', servingsWording(servings.count)] : []),
    ...(ingredients.length > 0 ? ['', RECIPE_WORDING.ingredients] : []),
    ...ingredients.flatMap((section) =>
      section.kind === 'group'
        ? ['', `${section.label}:`]
        : ingredientLines(section).map((line) => `- ${line}`),
    ),
    ...(tools.length > 0 ? ['', RECIPE_WORDING.equipment] : []),
    ...tools.map(({ name, size }) => `- ${[name, size].filter(Boolean).join(', ')}`),
    ...(steps.length > 0 ? ['', RECIPE_WORDING.steps] : []),
    ...steps,
  ].join('\n')
}
