import { wordsOf } from '@fendles/core/recipes/amounts/wordsOf'
import { groupBy } from '@fendles/core/values/groupBy'
import { isAmount, isMeasured } from './amountLines'
import { isAboutDish, readDishFacts } from './dishFacts'
import { foodsInStep } from './foodsInSteps'
import { type FoundIngredient, type FoundRecipe, limitRecipe, MAX_RECIPES } from './foundRecipe'
import { isSurelyRecipe } from './isSurelyRecipe'
import {
  countKitchenVerbs,
  isCooking,
  isInstruction,
  isListName,
  isPlan,
  isSoldAsFood,
  makesFood,
  STORY_WORDS,
} from './kitchenWords'
import type { RecipeInLines } from './recipesInLines'
import { sectionOf } from './sectionOf'
import { isRemark, type TextLine } from './textLines'

const MIN_AMOUNTS = 3
const MIN_MEASURED = 2
/** Foods without an amount, such as "Salt and pepper", are short. */
const MAX_NAME_LENGTH = 40
/** A longer text is an article. */
const MAX_LINES = 40

/** True for "Steps", but not for "Steps: mix 2 eggs". */
const isSectionName = (line: TextLine) => sectionOf(line) !== null && !/:\s*\S/.test(line.text)

/**
 * Finds recipes that somebody wrote as instructions without an ingredient list: "Brown 1 lb. ground beef. Add 1 can
 * tomatoes." Each heading can begin another one. If a person has asked for the recipe, it can also be in a letter, whose
 * sentences are mostly about something else, or on a card that only lists the foods.
 */
export function recipesInSentences(
  all: readonly TextLine[],
  { isAsked }: { isAsked: boolean },
): RecipeInLines[] {
  const lines = all.filter((line, at) => line.text !== '' && (at === 0 || !isSectionName(line)))
  const starts = lines.flatMap(({ heading }, index) => (heading === null ? [] : [index]))
  return [...new Set([0, ...starts])]
    .slice(0, MAX_RECIPES)
    .flatMap(
      (start, index, { [index + 1]: end }) =>
        recipeInSentences(lines.slice(start, end), isAsked) ?? [],
    )
}

function recipeInSentences(lines: readonly TextLine[], isAsked: boolean): RecipeInLines | null {
  const [from, to] = [lines[0], lines.at(-1)]
  if (!from || !to || lines.length > MAX_LINES) return null
  // Dictated recipes can begin with "For the chili, you need a pound of beef".
  const hasName =
    !isInstruction(from.text) && !isAmount(from) && foodsInStep(from.text).length === 0
  const below = hasName ? lines.slice(1) : lines
  const isList = isAsked && below.every(isListedFood)
  const parts = groupBy(below, (line) => kindOf(line, isAsked && !isList))
  const foods = parts.get('food') ?? []
  const listed = foods.map(({ text }) => ({ text, group: null }))
  const steps = (parts.get('step') ?? []).map(({ text }) => text)
  const ingredients = withFoodsInSteps({ ingredients: listed, steps })
  const isFood = !isListName(from.text) && makesFood({ title: from.text, ingredients })
  // Foods that only the steps name, with their amounts
  const named = ingredients.length - listed.length
  const amounts = named + foods.filter(isAmount).length
  const saysHow = isAsked
    ? named >= MIN_AMOUNTS && isCooking(steps.join('\n'))
    : areInstructions(listed, steps, { named, amounts })
  // "4 tomatoes" could also be about a garden, but "1 cup sugar" is from a recipe.
  const isCard = isList && listed.filter(isMeasured).length >= MIN_MEASURED
  const isRecipe = isCard || (steps.length > 0 && saysHow)
  if (!isFood || !isRecipe) return null
  const recipe = limitRecipe({
    ...readDishFacts(lines.map(({ text }) => text)),
    title: hasName ? from.text.replace(/\.$/, '') : null,
    ingredients,
    steps,
    notes: (parts.get('note') ?? []).map(({ text }) => text),
  })
  return recipe && { recipe, from, to }
}

function kindOf(line: TextLine, isAsked: boolean): 'note' | 'food' | 'step' {
  if (isRemark(line)) return 'note'
  return (isAsked ? isAmount(line) : isListedFood(line)) ? 'food' : 'step'
}

/** Whether these lines are instructions with amounts, rather than tasks for today or a diary. */
function areInstructions(
  listed: readonly FoundIngredient[],
  steps: readonly string[],
  { named, amounts }: { named: number; amounts: number },
): boolean {
  const text = steps.join('\n')
  if (isPlan(text) || 2 * steps.filter(isInstruction).length < steps.length) return false
  if (isSurelyRecipe(listed, text)) return amounts >= MIN_AMOUNTS - 1
  return amounts >= MIN_AMOUNTS && named > 0 && !STORY_WORDS.test(text)
}

/** True for "2 eggs" and "Garlic salt". */
export const isListedFood = (line: TextLine) =>
  isAmount(line) ||
  (line.text.length <= MAX_NAME_LENGTH &&
    !/[.!:]$/.test(line.text) &&
    !isAboutDish(line.text) &&
    countKitchenVerbs(line.text) === 0 &&
    !isInstruction(line.text))

/** Adds the foods that only the steps name, as in "Slice 1 lb. mozzarella". Next to a list, shops must sell them. */
export function withFoodsInSteps({
  ingredients,
  steps,
}: Pick<FoundRecipe, 'ingredients' | 'steps'>): FoundIngredient[] {
  const wordsIn = (text: string) => wordsOf(text.replace(/(?:(?<=o)e)?s\b/g, ''))
  const listed = new Set(
    ingredients.flatMap(({ text, group }) => wordsIn(`${text} ${group ?? ''}`)),
  )
  const hasList = listed.size > 1
  const isNew = (name: string) => {
    // Mushroom soup isn't the mushrooms of the list, so only the last word counts.
    return !listed.has(wordsIn(name).at(-1) ?? '') && (!hasList || isSoldAsFood(name))
  }
  const named = steps.flatMap(foodsInStep)
  // Oil that is missing from a list can be in every step: "a drizzle of oil".
  const more = (hasList ? [...new Set(named)] : named).filter(isNew)
  return [...ingredients, ...more.map((text) => ({ text, group: null }))]
}
