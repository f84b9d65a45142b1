import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { RecipeOnPage } from './recipePageModel'

type Shared = Pick<RecipeOnPage, 'ingredients' | 'steps'>

/** A recipe as plain text, for whoever has no Fendles. */
export function recipeShareText(title: string, recipe: Shared): string {
  const { ingredients, steps } = recipeLines(recipe)
  return [
    oneLine(title),
    underTitle(
      RECIPE_WORDING.ingredients,
      ingredients.map((line) => `• ${line}`),
    ),
    underTitle(
      RECIPE_WORDING.steps,
      steps.map((step, index) => `${index + 1}. ${step}`),
    ),
  ]
    .filter((paragraph) => paragraph !== '')
    .join('\n\n')
}

/** What a recipe says, line by line. */
export function recipeLines({ ingredients, steps }: Shared) {
  const rows = ingredients.flatMap((section) => {
    if (section.kind === 'group') return []
    return section.kind === 'row' ? [section.row] : section.rows
  })
  const lines = rows.map(({ amount, name, preparation }) =>
    oneLine(`${amount} ${name}${preparation ?? ''}`),
  )
  const told = steps.map(({ parts }) => oneLine(parts.map(({ text }) => text).join('')))
  return {
    ingredients: lines.filter((line) => line !== ''),
    steps: told.filter((step) => step !== ''),
  }
}

function underTitle(title: string, lines: readonly string[]): string {
  return lines.length === 0 ? '' : [title, ...lines].join('\n')
}

const oneLine = (text: string) => text.replace(/\s+/g, ' ').trim()
