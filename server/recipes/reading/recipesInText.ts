import { stepTimes } from '@fendles/core/recipes/amounts/stepTimes'
import { addMissingHeadings, isSurelyRecipe } from './addMissingHeadings'
import { splitTypedFoods } from './amountLines'
import { ALL_INGREDIENTS, createFoodFinder } from './createFoodFinder'
import { servingsInSteps } from './dishFacts'
import type { FoundRecipe } from './foundRecipe'
import { countKitchenVerbs, isListName, makesFood } from './kitchenWords'
import { type RecipeInLines, recipesInLines } from './recipesInLines'
import { recipesInSentences, withFoodsInSteps } from './recipesInSentences'
import { looksLikeRecipe, sectionOf } from './sectionOf'
import { linesOfNote, linesOfText, type TextLine } from './textLines'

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
  const written = splitTypedFoods(isMarkdown ? linesOfNote(text) : linesOfText(text))
  const found = recipesInLines(written)
  const hasList = written.some((line) => sectionOf(line) === 'ingredients')
  if (found.length > 0 || !(isMarkdown || isRecipe || hasList)) return found
  const lines = isRecipe ? written : withoutLists(written)
  const all = recipesInLines(addMissingHeadings(lines))
  if (!all.some(({ recipe }) => isRecipe || saysHowToCook(recipe))) {
    const recipes = recipesInSentences(lines, { isLetter: false })
    return recipes.length > 0 || !isRecipe ? recipes : recipesInSentences(lines, { isLetter: true })
  }
  if (hasList) return all
  return all.map(({ recipe, ...rest }) => ({
    ...rest,
    recipe: { ...recipe, ingredients: withFoodsInSteps(recipe) },
  }))
}

/** Removes what is below headings such as "# Shopping", up to the next heading of the same level. */
function withoutLists(lines: readonly TextLine[]): TextLine[] {
  let level: number | null = null
  return lines.filter(({ text, heading }) => {
    const isNext = heading !== null && (level === null || heading <= level)
    if (isNext) level = isListName(text) ? heading : null
    return level === null
  })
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
function saysHowToCook({ title, ingredients, steps }: FoundRecipe): boolean {
  if (isListName(title ?? '') || !makesFood({ title, ingredients })) return false
  const method = steps.join('\n').toLowerCase()
  if (isSurelyRecipe(ingredients, method)) return true
  const used = createFoodFinder(ingredients).countIn(method)
  const verbs = countKitchenVerbs(method)
  const namesFoods = used >= MIN_FOODS || ALL_INGREDIENTS.test(method) || MIXTURE.test(method)
  if (stepTimes(method).length > 0) return namesFoods || verbs >= MIN_VERBS
  return used >= MIN_FOODS_WITHOUT_TIME || (namesFoods && verbs >= MIN_VERBS)
}
