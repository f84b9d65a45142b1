import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { createFoodFinder, type FoodFinder } from './createFoodFinder'
import { isAboutDish, isServingsFact } from './dishFacts'
import type { FoundRecipe } from './foundRecipe'
import { countKitchenVerbs, STORY_WORDS } from './kitchenWords'
import { removeButtonTexts } from './removeButtonTexts'

const MAX_BUTTON_LENGTH = 25
const MAX_NAME_LENGTH = 100
const MAX_SHORT_STEP_LENGTH = 60
/** How many lines may follow the last instruction: "Keeps for three days. Enjoy!" */
const MAX_LINES_AFTER = 2
/** How many lines without an instruction may come between two steps. */
const MAX_LINES_BETWEEN = 3
const MAX_REPEATED_PART = 0.6

/** A food needs two letters, as in "só" (salt), or one Chinese character, as in "米" (rice). */
const FOOD = /\p{L}{2}|\p{Script=Han}/u
/** "Prep time: 15 min", "Arbeitszeit ca. 20 Minuten" */
const TIME_FACT = /^[^:.\d]{1,30}(?::|zeit\s)[^:\d]{0,10}\d/i
const BARE_TIME = /^\d+\s\p{L}+$/u

const SENTENCE = /[\p{Ll}\d)][.!]$/u
const PUNCTUATED = /[.!?)\]。]$/
const OF_SITE =
  /©|#\w|\b(?:copyright|affiliate|newsletter|inbox|subscri\w+|let (?:me|us) know|uses? cookies|sign up|follow (?:us|me)|instagram|facebook|pinterest|tiktok|private notes|powered by)\b/i

/**
 * Removes other texts of the page from a recipe: nutrition values such as "18 g 26%", "Go to top", "Prep: 15 min."
 * `listItems` are the texts of all list items on the page, which are more likely to belong to the recipe.
 */
export function removeUnrelatedText(
  recipe: FoundRecipe,
  listItems: ReadonlySet<string>,
): FoundRecipe {
  const ingredients = removeButtonTexts(recipe.ingredients).filter(
    (line) =>
      FOOD.test(readIngredient(line, 'metric').text.replace(/kcal|kj/i, '')) &&
      !isFactAlone(line.text),
  )
  const steps = removeRepeatedMethod(recipe.steps)
  const end = findEndOfSteps(steps, listItems, createFoodFinder(ingredients))
  const isStep = (step: string) =>
    !isFactAlone(step) &&
    (listItems.has(step) ||
      step.length > MAX_BUTTON_LENGTH ||
      /[.!?。]$/.test(step) ||
      countKitchenVerbs(step) > 0)
  // A short note such as "Sandwiches" is where the page's navigation begins.
  const navigation = recipe.notes.findIndex(
    (note) => note.length <= MAX_BUTTON_LENGTH && !PUNCTUATED.test(note),
  )
  const notes = recipe.notes
    .slice(0, navigation === -1 ? undefined : navigation)
    .filter((note) => !OF_SITE.test(note))
  return { ...recipe, ingredients, steps: steps.slice(0, end).filter(isStep), notes }
}

/** True for "Prep: 15 min", "15 minutes" and "Serves 4.", but not for "2 portions of rice" */
const isFactAlone = (text: string) =>
  ((TIME_FACT.test(text) || BARE_TIME.test(text)) && isAboutDish(text)) || isServingsFact(text)

/**
 * Removes a second copy of the method, which some pages have for wide and narrow screens. A single step may occur
 * twice: "Cover and let rise for an hour."
 */
export function removeRepeatedMethod(steps: readonly string[]): readonly string[] {
  const firstRepeat = steps.findIndex(
    (step, index) => step.length > MAX_BUTTON_LENGTH && steps.indexOf(step) < index,
  )
  if (firstRepeat === -1) return steps
  const [before, after] = [steps.slice(0, firstRepeat), new Set(steps.slice(firstRepeat))]
  const isRepeated =
    before.filter((step) => after.has(step)).length > MAX_REPEATED_PART * firstRepeat
  return isRepeated ? before : steps
}

/** On pages without lists, names of other dishes and advertisements can follow the steps. */
function findEndOfSteps(
  steps: readonly string[],
  listItems: ReadonlySet<string>,
  foods: FoodFinder,
): number {
  const isPunctuated = PUNCTUATED.test(steps[0] ?? '')
  const isSentence = (step: string) => !isPunctuated || listItems.has(step) || PUNCTUATED.test(step)
  let end = 0
  for (const [at, step] of steps.entries()) {
    // Without a full stop, a short text could be the name of another dish: "Roast chicken".
    const isToDo =
      countKitchenVerbs(step) > 0 && (isSentence(step) || step.length > MAX_NAME_LENGTH)
    const isStep = isToDo || foods.areUsedIn(step)
    if (isStep) end = at + 1
    else if (end > 0 && at >= end + MAX_LINES_BETWEEN && !listItems.has(step)) break
  }
  if (end === 0) return steps.length
  const isName = (step = '') =>
    /^\D+$/.test(step) && step.length <= MAX_BUTTON_LENGTH && !PUNCTUATED.test(step)
  // "Privacy" followed by "Contact" is the page's navigation. "Enjoy" alone isn't.
  const isNavigation = (at: number) =>
    at > 1 &&
    isName(steps[at]) &&
    isName(steps[at + 1]) &&
    steps.slice(0, at).every((step) => PUNCTUATED.test(step))
  let linesAfter = 0
  for (; end < steps.length; end++) {
    const step = steps[end] ?? ''
    if (OF_SITE.test(step) || !isSentence(step) || isNavigation(end)) break
    // Short sentences such as "Let it rest." are instructions too, although they contain no kitchen verb.
    const isShort = step.length <= MAX_SHORT_STEP_LENGTH && !STORY_WORDS.test(step)
    const isInstruction = SENTENCE.test(step) && (listItems.has(step) || isShort)
    if (!isInstruction && ++linesAfter > MAX_LINES_AFTER) break
  }
  return end
}
