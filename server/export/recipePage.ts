import type { Block, Inline } from '@fendles/core/note-text/document'
import { buildIngredients } from '@fendles/core/recipes/shown/ingredientRows'
import { pageServings } from '@fendles/core/recipes/shown/pageServings'
import { ingredientText, stepText } from '@fendles/core/recipes/shown/recipeText'
import type { ShownRecipe } from '@fendles/core/recipes/shown/shownRecipe'
import { stepPartsOf } from '@fendles/core/recipes/shown/stepWords'
import { recordOf } from '@fendles/core/values/recordOf'
import { EMPTY_LINE, heading, list, plain } from './markdownBlocks'

export type RecipeToExport = { shown: ShownRecipe; locale: string }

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

export function buildRecipeTexts({ shown, locale }: RecipeToExport): RecipeTexts {
  const { recipe } = shown
  const { servings, scale } = pageServings(shown)
  const options = { scale, units: 'original', locale } as const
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

type LibraryFacts = {
  /** The recipe's fendles and notes. */
  belonging: Inline[][]
  timesMade: Inline[][]
}

/**
 * `texts` is null if there is no recipe to show, for example because it only has a name so far. Its
 * page then only lists its fendles, its notes and the times it was made.
 */
export function recipeSections(
  texts: RecipeTexts | null,
  { belonging, timesMade }: LibraryFacts,
): Block[][] {
  const { servings = null, link, ingredients = [], steps = [], notes = [] } = texts ?? {}
  const facts = [
    ...(servings === null ? [] : [plain(`Serves ${servings}`)]),
    ...(link ? [plain(link)] : []),
    ...belonging,
  ]
  // Ingredients without a part would seem to belong to the part whose heading is above them.
  const withoutPartFirst = ingredients.toSorted(
    (a, b) => Number(a.part !== null) - Number(b.part !== null),
  )
  return [
    list(facts),
    ...withoutPartFirst.map(({ part, lines }, index) => [
      ...(index === 0 ? [heading(2, 'Ingredients'), EMPTY_LINE] : []),
      ...(part === null ? [] : [heading(3, part), EMPTY_LINE]),
      ...list(lines.map(plain)),
    ]),
    section('Equipment', list((texts?.equipment ?? []).map(plain))),
    section('Steps', list(steps.map(plain), { ordered: true })),
    section('Notes', list(notes.map(plain))),
    section('Times made', list(timesMade)),
  ]
}

function section(title: string, blocks: Block[]): Block[] {
  return blocks.length === 0 ? [] : [heading(2, title), EMPTY_LINE, ...blocks]
}
