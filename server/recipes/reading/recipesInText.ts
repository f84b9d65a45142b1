import { stepTimes } from '@fendles/core/recipes/amounts/stepTimes'
import { ALL_OF_IT, foodsIn } from './foodsIn'
import type { FoundRecipe } from './foundRecipe'
import { type RecipeInLines, recipesInLines } from './recipesInLines'
import { mayHoldRecipe } from './sectionOf'
import { linesOfNote, linesOfText } from './textLines'
import { withHeadings } from './withHeadings'

export type TextToRead = {
  text: string
  /** As the words of notes are. */
  isMarkdown: boolean
  /** Whether a person has said that this is a recipe. */
  isRecipe?: boolean
}

/** The recipes that rules find in a text, with the lines where each begins and ends. */
export function recipesInText({ text, isMarkdown, isRecipe }: TextToRead): RecipeInLines[] {
  if (!isRecipe && !mayHoldRecipe(text)) return []
  const lines = isMarkdown ? linesOfNote(text) : linesOfText(text)
  const found = recipesInLines(lines)
  if (found.length > 0 || !isMarkdown) return found
  const all = recipesInLines(withHeadings(lines))
  return isRecipe || all.some(({ recipe }) => saysHowToCook(recipe)) ? all : []
}

const MIN_FOODS = 2

/**
 * Shopping lists and diaries have amounts too, with "Bake a cake for Tom" below. Only a recipe says what to
 * do with the foods of its list, and for how long.
 */
function saysHowToCook({ ingredients, steps }: FoundRecipe): boolean {
  const method = steps.join('\n').toLowerCase()
  const used = foodsIn(ingredients).countIn(method)
  return (used >= MIN_FOODS || ALL_OF_IT.test(method)) && stepTimes(method).length > 0
}
