import { stepTimes } from '@fendles/core/recipes/amounts/stepTimes'
import { addMissingHeadings, isSurelyRecipe } from './addMissingHeadings'
import { ALL_INGREDIENTS, createFoodFinder } from './createFoodFinder'
import { servingsInSteps } from './dishFacts'
import type { FoundRecipe } from './foundRecipe'
import { countKitchenVerbs } from './kitchenWords'
import { type RecipeInLines, recipesInLines } from './recipesInLines'
import { looksLikeRecipe } from './sectionOf'
import { linesOfNote, linesOfText } from './textLines'

export type TextToRead = {
  text: string
  /** True for the text of notes. */
  isMarkdown: boolean
  /** Whether a person has asked for the recipe in this text, or one was found in it before. */
  isRecipe?: boolean
}

export function recipesInText(text: TextToRead): RecipeInLines[] {
  return findRecipes(text).map(({ recipe, ...lines }) => ({
    ...lines,
    recipe: { ...recipe, servings: recipe.servings ?? servingsInSteps(recipe.steps) },
  }))
}

function findRecipes({ text, isMarkdown, isRecipe }: TextToRead): RecipeInLines[] {
  if (!isRecipe && !looksLikeRecipe(text)) return []
  const lines = isMarkdown ? linesOfNote(text) : linesOfText(text)
  const found = recipesInLines(lines)
  if (found.length > 0 || !(isMarkdown || isRecipe)) return found
  const all = recipesInLines(addMissingHeadings(lines))
  return isRecipe || all.some(({ recipe }) => saysHowToCook(recipe)) ? all : []
}

/** "Knead the dough" says what to do with the ingredients without naming them. */
const MIXTURE = /(?<!\p{L})(?:add the rest|dough|batter|mixture|(?:\p{L}+)?teig|pâte)(?!\p{L})/iu
const MIN_FOODS = 2
const MIN_FOODS_WITHOUT_TIME = 4
/** Old recipe cards rarely name the foods again: "Mash, mix, bake 1 hr." */
const MIN_VERBS = 3

/**
 * Whether the steps say what to do with the ingredients. Below a shopping list, a "step" may just
 * be "Bake a cake for Tom".
 */
function saysHowToCook({ ingredients, steps }: FoundRecipe): boolean {
  const method = steps.join('\n').toLowerCase()
  if (isSurelyRecipe(ingredients, method)) return true
  const used = createFoodFinder(ingredients).countIn(method)
  const verbs = countKitchenVerbs(method)
  const namesFoods = used >= MIN_FOODS || ALL_INGREDIENTS.test(method) || MIXTURE.test(method)
  if (stepTimes(method).length > 0) return namesFoods || verbs >= MIN_VERBS
  return used >= MIN_FOODS_WITHOUT_TIME || (namesFoods && verbs >= MIN_VERBS)
}
