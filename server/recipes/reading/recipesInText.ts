import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { stepTimes } from '@fendles/core/recipes/amounts/stepTimes'
import { ARTICLE, addHeadingsToText } from './addHeadingsToText'
import { hasAmounts, isMeasured } from './amountLines'
import { ALL_INGREDIENTS, createFoodFinder } from './createFoodFinder'
import { servingsInSentences } from './dishFacts'
import type { FoundRecipe } from './foundRecipe'
import { isSurelyRecipe } from './isSurelyRecipe'
import {
  countKitchenVerbs,
  isForeignCooking,
  isListName,
  isPlan,
  isSoldAsFood,
  MAX_LENGTH_PER_VERB,
  makesFood,
} from './kitchenWords'
import { countAmounts } from './mergeSameDishes'
import { isMethodHeading, isStepLike } from './readSections'
import { type RecipeInLines, recipesInLines } from './recipesInLines'
import { recipesInSentences, withFoodsInSteps } from './recipesInSentences'
import { looksLikeRecipe, sectionOf } from './sectionOf'
import { splitTypedFoods } from './splitFoods'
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
    recipe: {
      ...recipe,
      servings: recipe.servings ?? servingsInSentences([...recipe.steps, ...recipe.notes]),
    },
  }))
}

function findRecipes({ text, isMarkdown, isRecipe }: TextToRead): RecipeInLines[] {
  if (!isRecipe && !looksLikeRecipe(text)) return []
  const written = splitTypedFoods(
    splitDictated(withoutMailHead(isMarkdown ? linesOfNote(text) : linesOfText(text))),
  )
  const sections = new Set(written.map(sectionOf))
  const hasList = sections.has('ingredients')
  // Without a heading above the steps, only the lines tell where they begin.
  const hasMethod = sections.has('steps')
  const found = (
    hasList && (hasMethod || hasUnknownMethod(written)) ? recipesInLines(written) : []
  ).filter(({ recipe }) => hasMethod || areMostlyFoods(recipe))
  if (found.length > 0 || !(isMarkdown || isRecipe || hasList)) return found
  const lines = isRecipe ? written : withoutLists(written)
  const all = recipesInLines(addHeadingsToText(lines))
  const isDish = hasList || isRecipe ? areMostlyFoods : saysHowToCook
  const isSaidToBeDish = isRecipe && all.some(({ recipe }) => isInUnknownLanguage(recipe))
  if (!isSaidToBeDish && !all.some(({ recipe }) => isDish(recipe))) {
    const recipes = recipesInSentences(lines, { isAsked: false })
    if (recipes.length > 0 || !isRecipe) return recipes
    return recipesInSentences(lines, { isAsked: true }).filter((one) => areMostlyFoods(one.recipe))
  }
  if (hasList) return all
  return all.map(({ recipe, ...rest }) => ({
    ...rest,
    recipe: { ...recipe, ingredients: withFoodsInSteps(recipe) },
  }))
}

/** Whether a heading such as "Making the dough" is between the ingredients and the first step. */
function hasUnknownMethod(all: readonly TextLine[]): boolean {
  const lines = all.filter(({ text }) => text !== '')
  const list = lines.findIndex((line) => sectionOf(line) === 'ingredients')
  const heading = lines.findIndex(
    (line, at) => at > list + 1 && isMethodHeading(line, lines[at + 1]),
  )
  // Otherwise, it only names a later part of the method.
  return heading !== -1 && lines.slice(list, heading).filter(isStepLike).length <= 1
}

/** Dictated text has no line breaks, so each of its sentences counts as a line. */
function splitDictated(lines: readonly TextLine[]): readonly TextLine[] {
  const [only, other] = lines.filter(({ text }) => text !== '')
  if (!only || other) return lines
  return only.text.split(/(?<=\p{L}{2}[.!?])\s+(?=\p{Lu})/u).map((text) => ({ ...only, text }))
}

const MAIL_SENDER = /^(?:from|von|de|da):\s/i
const MAIL_FIELD =
  /^(?:from|to|b?cc|date|sent|subject|von|an|gesendet|datum|betreff|de|à|envoyé|objet|para|enviado|asunto|da|a|inviato|oggetto):\s/i

/** Removes "From: Ada" above a pasted mail, and the lines about it that follow. */
function withoutMailHead(lines: readonly TextLine[]): TextLine[] {
  let isHead = false
  return lines.filter(({ text }) => {
    isHead = (isHead || MAIL_SENDER.test(text)) && MAIL_FIELD.test(text)
    return !isHead
  })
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
/** The words of a diary's longer lines, such as "4 T Work all day! / Outreach meeting", come again in any case. */
const MAX_UNKNOWN_LENGTH = 40
/** Old recipe cards rarely name the foods again: "Mash, mix, bake 1 hr." */
const MIN_VERBS = 3

/**
 * Whether the steps say what to do with the ingredients. Below a shopping list, a "step" may just
 * be "Bake a cake for Tom".
 */
function saysHowToCook(recipe: FoundRecipe): boolean {
  const { title, ingredients, steps } = recipe
  if (isListName(title ?? '') || !makesFood(recipe) || !areMostlyFoods(recipe)) return false
  const method = steps.join('\n').toLowerCase()
  const verbs = countKitchenVerbs(method)
  if (!ingredients.some(isMeasured) && method.length > verbs * MAX_LENGTH_PER_VERB) return false
  if (isSurelyRecipe(ingredients, method)) return true
  const used = createFoodFinder(ingredients).countIn(method)
  const namesFoods = used >= MIN_FOODS || ALL_INGREDIENTS.test(method) || MIXTURE.test(method)
  if (stepTimes(method).length > 0) return namesFoods || verbs >= MIN_VERBS
  // "Roast chicken" and "Stir fry" can be names in a list of dishes.
  if (!ARTICLE.test(method) && !method.includes('.') && !hasAmounts(ingredients)) return false
  return used >= MIN_FOODS_WITHOUT_TIME || (namesFoods && verbs >= MIN_VERBS)
}

/**
 * Whether at least half of the ingredients are foods. Otherwise, packing lists and reports would be recipes too. Foods
 * that the shopping list doesn't know must be named in the steps. It only knows English, so foods in other languages
 * need no amount if the steps say to cook them.
 */
function areMostlyFoods({ ingredients, steps }: FoundRecipe): boolean {
  const method = steps.join('\n')
  const isForeign = isForeignCooking(method) && !isPlan(method)
  if (isForeign && ALL_INGREDIENTS.test(method)) return true
  const unknown = ingredients.filter((line) => !isMeasured(line) && !isSoldAsFood(line.text))
  const named = unknown.filter(
    ({ text }) => text.length <= MAX_UNKNOWN_LENGTH && (isForeign || readAmount(text) !== null),
  )
  const used = createFoodFinder(named).countIn(method)
  return ingredients.length - unknown.length + used >= Math.max(MIN_FOODS, ingredients.length / 2)
}

/** In Polish or Romanian, for example, nothing shows whether these are foods. Only the person who asks knows. */
const isInUnknownLanguage = ({ ingredients, steps }: FoundRecipe) =>
  !ARTICLE.test(steps.join('\n')) && countAmounts(ingredients) >= MIN_FOODS
