import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { isAboutDish, servingsIn } from './dishFacts'
import { type Foods, foodsIn } from './foodsIn'
import type { FoundRecipe } from './foundRecipe'
import { kitchenWords, TALK } from './kitchenWords'
import { withoutButtons } from './withoutButtons'

const MAX_BUTTON_LENGTH = 25
const MAX_NAME_LENGTH = 100
const MAX_ORDER_LENGTH = 60
/** What follows the last thing to do: "Keeps for three days. Enjoy!" */
const MAX_LINES_AFTER = 2
/** Between two steps that name something to do. */
const MAX_LINES_BETWEEN = 3
const MAX_REPEATED_PART = 0.6

/** Salt is "só", and rice is "米". */
const FOOD = /\p{L}{2}|\p{Script=Han}/u
/** "Prep time: 15 min", "Arbeitszeit ca. 20 Minuten" */
const TIME_FACT = /^[^:.\d]{1,30}(?::|zeit\s)[^:\d]{0,10}\d/i
const BARE_TIME = /^\d+\s\p{L}+$/u

const SENTENCE = /[\p{Ll}\d)][.!]$/u
const WRITTEN = /[.!?)\]。]$/
const OF_SITE =
  /©|#\w|\b(?:copyright|affiliate|newsletter|inbox|subscri\w+|let (?:me|us) know|uses? cookies|sign up|follow (?:us|me)|instagram|facebook|pinterest|tiktok|private notes|powered by)\b/i

/** Without what else stands there on the page: "18 g 26%" of fat, "Go to top", "Prep: 15 min." */
export function withoutRest(recipe: FoundRecipe, items: ReadonlySet<string>): FoundRecipe {
  const ingredients = withoutButtons(recipe.ingredients).filter(
    (line) =>
      FOOD.test(readIngredient(line, 'metric').text.replace(/kcal|kj/i, '')) &&
      !isFactAlone(line.text),
  )
  const once = methodOnce(recipe.steps)
  const end = endOfMethod(once, items, foodsIn(ingredients))
  const isStep = (step: string) =>
    !isFactAlone(step) &&
    (items.has(step) ||
      step.length > MAX_BUTTON_LENGTH ||
      /[.!?。]$/.test(step) ||
      kitchenWords(step) > 0)
  // Below the notes, menus begin: "Sandwiches"
  const menu = recipe.notes.findIndex(
    (note) => note.length <= MAX_BUTTON_LENGTH && !WRITTEN.test(note),
  )
  const notes = recipe.notes
    .slice(0, menu === -1 ? undefined : menu)
    .filter((note) => !OF_SITE.test(note))
  return { ...recipe, ingredients, steps: once.slice(0, end).filter(isStep), notes }
}

/** "Prep: 15 min", "15 minutes" and "Serves 4.", but not "2 portions of rice" */
const isFactAlone = (text: string) =>
  ((TIME_FACT.test(text) || BARE_TIME.test(text)) && isAboutDish(text)) ||
  servingsIn(text) === text.replace(/\.$/, '')

/**
 * Without the same method once more, as for wide and narrow screens. A single step can come twice: "Cover
 * and let rise for an hour."
 */
export function methodOnce(steps: readonly string[]): readonly string[] {
  const again = steps.findIndex(
    (step, at) => step.length > MAX_BUTTON_LENGTH && steps.indexOf(step) < at,
  )
  if (again === -1) return steps
  const [before, after] = [steps.slice(0, again), new Set(steps.slice(again))]
  const isRepeated = before.filter((step) => after.has(step)).length > MAX_REPEATED_PART * again
  return isRepeated ? before : steps
}

/** Below it, pages without lists go on with names of other dishes, and with what they sell. */
function endOfMethod(steps: readonly string[], items: ReadonlySet<string>, foods: Foods): number {
  const isWritten = WRITTEN.test(steps[0] ?? '')
  const isSentence = (step: string) => !isWritten || items.has(step) || WRITTEN.test(step)
  let end = 0
  for (const [at, step] of steps.entries()) {
    // Names of dishes are short.
    const isToDo = kitchenWords(step) > 0 && (isSentence(step) || step.length > MAX_NAME_LENGTH)
    const isStep = isToDo || foods.areUsedIn(step)
    if (isStep) end = at + 1
    else if (end > 0 && at >= end + MAX_LINES_BETWEEN && !items.has(step)) break
  }
  if (end === 0) return steps.length
  const isName = (step = '') =>
    /^\D+$/.test(step) && step.length <= MAX_BUTTON_LENGTH && !WRITTEN.test(step)
  // "Privacy" and "Contact" can be a list too. "Enjoy" is just one.
  const isMenu = (at: number) =>
    at > 1 &&
    isName(steps[at]) &&
    isName(steps[at + 1]) &&
    steps.slice(0, at).every((step) => WRITTEN.test(step))
  let others = 0
  for (; end < steps.length; end++) {
    const step = steps[end] ?? ''
    if (OF_SITE.test(step) || !isSentence(step) || isMenu(end)) break
    // "Press it into a tin." has no word that only cooks have.
    const isShort = step.length <= MAX_ORDER_LENGTH && !TALK.test(step)
    const isOrder = SENTENCE.test(step) && (items.has(step) || isShort)
    if (!isOrder && ++others > MAX_LINES_AFTER) break
  }
  return end
}
