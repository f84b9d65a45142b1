import type { Block, Inline } from '@fendles/core/note-text/document'
import type { RecipeTexts } from '../recipes/buildRecipeTexts'
import { EMPTY_LINE, heading, list, plain } from './markdownBlocks'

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
