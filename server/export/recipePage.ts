import type { ThingId } from '@fendles/core/ids/recordId'
import type { Block, Inline } from '@fendles/core/note-text/document'
import { buildIngredients } from '@fendles/core/recipes/shown/ingredientRows'
import { pageServings } from '@fendles/core/recipes/shown/pageServings'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import { recordOf } from '@fendles/core/values/recordOf'
import { storedRecipe } from '../recipes/storedRecipe'
import type { AccountRows } from '../storage/accountRows'
import { EMPTY_LINE, heading, list, markdownOf, plain } from './markdownBlocks'

type RecipeWords = {
  title: string
  servings: number | null
  /** By the parts of the recipe; the first may have no name. */
  ingredients: { part: string | null; lines: string[] }[]
  steps: string[]
  notes: string[]
  link: string | null
}

/** A recipe with the person's changes, in its own units. Null for one that nothing is known of yet. */
export function recipeWords(
  rows: AccountRows,
  recipeId: ThingId,
  locale: string,
): RecipeWords | null {
  const shown = storedRecipe(rows, recipeId)
  if (!shown || !isShown(shown)) return null
  const { recipe } = shown
  const { servings, scale } = pageServings(shown)
  const ingredients: RecipeWords['ingredients'] = [{ part: null, lines: [] }]
  for (const row of buildIngredients(shown, { scale, units: 'original', locale })) {
    if (row.kind === 'group') ingredients.push({ part: row.label || null, lines: [] })
    else {
      const line = `${row.amount} ${row.name}${row.preparation ?? ''}`.trim()
      ingredients.at(-1)?.lines.push(line)
    }
  }
  const { sourceUrl } = recordOf(shown.context.attributes)
  return {
    title: recipe.title,
    servings,
    ingredients: ingredients.filter(({ lines }) => lines.length > 0),
    steps: recipe.steps.map(({ text }) => text),
    notes: ('notes' in recipe && recipe.notes) || [],
    link: typeof sourceUrl === 'string' ? sourceUrl : null,
  }
}

/** What stands under the title: all that is known, and where the recipe belongs. */
export function recipeText(words: RecipeWords | null, belonging: Inline[][]): string {
  const { servings = null, link, ingredients = [], steps = [], notes = [] } = words ?? {}
  const facts = [
    ...(servings === null ? [] : [plain(`Serves ${servings}`)]),
    ...(link ? [plain(link)] : []),
    ...belonging,
  ]
  const sections = [
    list(facts),
    ...ingredients.map(({ part, lines }, index) => [
      ...(index === 0 ? [heading(2, 'Ingredients'), EMPTY_LINE] : []),
      ...(part === null ? [] : [heading(3, part), EMPTY_LINE]),
      ...list(lines.map(plain)),
    ]),
    section('Steps', list(steps.map(plain), { ordered: true })),
    section('Notes', list(notes.map(plain))),
  ]
  return sections.map(markdownOf).filter(Boolean).join('\n\n')
}

function section(title: string, blocks: Block[]): Block[] {
  return blocks.length === 0 ? [] : [heading(2, title), EMPTY_LINE, ...blocks]
}
