import { isAmount, isMeasured, MAX_INGREDIENT_LENGTH } from './amountLines'
import { createFoodFinder } from './createFoodFinder'
import { isAboutDish, MAX_LINES_BELOW_NAME } from './dishFacts'
import { joinAmountsWithFoods } from './joinAmountsWithFoods'
import {
  countKitchenVerbs,
  hasTemperatureOrTime,
  isCooking,
  isInstruction,
  MAX_LENGTH_PER_VERB,
  STORY_WORDS,
} from './kitchenWords'
import { isForPart, isPartOfDish } from './partNames'
import { groupIn } from './readSections'
import { isIngredientOf } from './recipesInLines'
import { endsRecipe, isBelowPost, sectionOf } from './sectionOf'
import { splitFoods } from './splitFoods'
import { removeStepNumber } from './splitSteps'
import { plainLine, type TextLine } from './textLines'

/** Ingredients without a number at the start: "Juice of 2 lemons", "Kosher salt", "a pinch of salt" */
const FOOD =
  /^(?:(?:juice|zest|rind|peel|(?:\p{L}+ )?(?:salt|pepper|oil)|(?:an? )?(?:(?:large|small|big|good|generous) )?(?:little|pinch|splash|handful|dash|knob|drizzle|few|bunch|sprig))\b.{0,60})$/iu

const MIN_AMOUNTS = 3
const MAX_LINES_BETWEEN_AMOUNTS = 1
/** A recipe needs this many signs: ingredients with a unit, kitchen verbs, and foods named in the method. */
const MIN_SIGNS = 4
const MIN_VERBS_WITHOUT_UNITS = 3
/** If fewer ingredients have a unit, such as one in fifty, it is probably no unit. */
const MIN_SHARE_WITH_UNITS = 0.1
const MIN_STEP_LENGTH = 25
/** How many lines, such as buttons or an advertisement, may come between the ingredients and the first step. */
const MAX_LINES_BEFORE_STEPS = 8
const MAX_LENGTH_WITHOUT_AMOUNT = 40
const MAX_LINES_BELOW_LIST = 200
const MAX_TRIED_LISTS = 5
/** How many times to split a page around an ingredient list to look for more recipes above and below it. */
const MAX_SPLIT_DEPTH = 20

/**
 * Adds the heading "Ingredients" above each list of amounts that is followed by instructions, and "Steps" above these
 * instructions. Returns an empty array if it finds no recipe.
 */
export function addMissingHeadings(lines: readonly TextLine[]): TextLine[] {
  const nonEmpty = lines.flatMap((line, index) =>
    line.text === '' ? [] : splitFoods({ ...line, isApart: !lines[index - 1]?.text }),
  )
  return findDishes(removeComments(nonEmpty), 0).flatMap((line) =>
    line.isApart ? [plainLine(''), line] : line,
  )
}

/** `isApart` is true for the first line and for lines below an empty one. */
type Line = TextLine & { isApart?: boolean }

/**
 * Returns the dishes in these lines with their headings, and the lines above the first dish. Empty if there is no dish.
 */
function findDishes(lines: readonly Line[], depth: number): Line[] {
  const dish = depth < MAX_SPLIT_DEPTH ? findLongestDish(lines) : null
  if (!dish) return []
  const above = lines.slice(0, dish.start)
  const others = findDishes(above, depth + 1)
  const last = others.at(-1)
  return [
    ...others,
    ...(last ? nameAtEnd(above.slice(above.indexOf(last) + 1)) : above),
    ...withHeadings(dish),
    ...findFurtherDishes(dish, depth + 1),
  ]
}

/** Between two dishes, only the block with the name of the second one matters. */
function nameAtEnd(lines: readonly Line[]): readonly Line[] {
  const heading = lines.findLastIndex((line) => line.heading !== null)
  if (heading !== -1) return lines.slice(heading)
  const name = lines.findLastIndex(({ text }) => !isAboutDish(text))
  const start = lines.findLastIndex(({ isApart }, index) => index <= name && isApart)
  return lines.slice(Math.max(0, start))
}

type Dish = { start: number; foods: Line[]; steps: Line[]; rest: readonly Line[] }

const withHeadings = ({ foods, steps }: Dish) => [
  plainLine('Ingredients', foods[0]?.at),
  ...foods,
  plainLine('Steps', steps[0]?.at),
  ...steps,
]

/** Finds more parts of this dish, with their own ingredients and steps, and other dishes below it. */
function findFurtherDishes(dish: Dish, depth: number): Line[] {
  const [name, food] = dish.rest
  const isPart =
    name &&
    food &&
    isAmount(food) &&
    (groupIn(name) !== null || isIngredientOf(name.text, dish.foods))
  const first = dish.rest.findIndex((line, index) => index > 0 && isSentence(line))
  if (isPart && first !== -1 && depth < MAX_SPLIT_DEPTH) {
    const foods = dish.rest.slice(1, first)
    const part = { start: 1, foods, ...stepsFrom(dish.rest.slice(first)) }
    return [name, ...withHeadings(part), ...findFurtherDishes(part, depth + 1)]
  }
  return findDishes(dish.rest, depth)
}

/**
 * Finds the dish with the longest ingredient list. Skips lists of amounts that aren't followed by a
 * method, such as nutrition tables.
 */
function findLongestDish(lines: readonly Line[]): Dish | null {
  const lists = amountLists(lines).filter(({ amounts }) => amounts >= MIN_AMOUNTS)
  // Of equally long lists, the middle one splits the text best, so that MAX_SPLIT_DEPTH is enough for a whole cookbook.
  const middle = lists[(lists.length - 1) >> 1]?.start ?? 0
  const distance = ({ start }: AmountList) => Math.abs(start - middle)
  const longest = lists
    .toSorted((a, b) => b.amounts - a.amounts || distance(a) - distance(b))
    .slice(0, MAX_TRIED_LISTS)
    .values()
  return longest.map((list) => readDish(lines, list)).find((dish) => dish !== null) ?? null
}

function readDish(lines: readonly Line[], list: AmountList): Dish | null {
  const { start, end } = extendList(lines, list)
  const below = lines.slice(end, end + MAX_LINES_BELOW_LIST)
  const heading = below.findIndex((line) => sectionOf(line) === 'steps')
  const { steps, rest } = stepsFrom(below.slice(heading + 1))
  const method = steps.map(({ text }) => text).join('\n')
  const last = below.findIndex(
    (line, index) => index === heading || line === steps[0] || !isStillIngredient(line, method),
  )
  const foods = lines.slice(start, end + Math.max(0, last))
  const all = foods.map(({ text }) => ({ text, group: null }))
  const withUnits = joinAmountsWithFoods(all).filter(isMeasured).length
  const measured = withUnits >= MIN_SHARE_WITH_UNITS * all.length ? withUnits : 0
  const [verbs, used] = [countKitchenVerbs(method), createFoodFinder(all).countIn(method)]
  const dish = { start, foods, steps, rest: [...rest, ...lines.slice(end + MAX_LINES_BELOW_LIST)] }
  // An article also mentions the words of its table of contents, or of the numbered headlines beside it.
  const minVerbs = Math.max(MIN_VERBS_WITHOUT_UNITS, method.length / MAX_LENGTH_PER_VERB)
  if (measured === 0 && verbs < minVerbs) return null
  // If no ingredient has a unit, twice as many kitchen verbs and used foods are required.
  const minSigns = measured > 0 ? MIN_SIGNS : 2 * MIN_SIGNS
  const isEnough = verbs + used > 1 && measured + verbs + used >= minSigns
  const dishText = [...foods.map(({ text }) => text), method].join(' ')
  // In an unknown language, no kitchen verbs are found, so enough foods must occur in the method.
  const isRecipe = verbs === 0 ? used >= MIN_AMOUNTS : isEnough && isCooking(dishText)
  return isRecipe ? dish : null
}

/**
 * Whether a line between the last amount and the first step, such as "Parsley, chopped", is an ingredient. The
 * steps must mention the food unless it is in the same list.
 */
function isStillIngredient(line: Line, method: string): boolean {
  const { text, heading, isApart } = line
  const isShort =
    heading === null && text.length <= MAX_LENGTH_WITHOUT_AMOUNT && !/\d|[.!?:]$/.test(text)
  if (!isShort || sectionOf(line) !== null || countKitchenVerbs(text) > 0) return false
  return !isApart || createFoodFinder([{ text, group: null }]).countIn(method) > 0
}

/** Removes readers' comments, which can contain longer ingredient lists and other cooking times. */
export function removeComments<Line extends TextLine>(lines: readonly Line[]): readonly Line[] {
  const lists = amountLists(lines)
  const most = lists.reduce((count, { amounts }) => Math.max(count, amounts), 0)
  // A line such as "12 reviews" can also be above the recipe, so only look below its first step.
  const list = lists.find(({ amounts }) => 2 * amounts >= most)
  const step = list ? lines.findIndex((line, index) => index >= list.end && isSentence(line)) : -1
  const end = lines.findIndex((line, index) => index > step && isBelowPost(line))
  return step === -1 || end === -1 ? lines : lines.slice(0, end)
}

function extendList(lines: readonly Line[], { start, end }: AmountList) {
  // A single "1" at the end is the number of the first step.
  if (/^\d$/.test(lines[end - 1]?.text ?? '')) end--
  while (isItemWithoutAmount(lines[start - 1]) || isFood(lines[start - 1])) start--
  const part = lines.slice(start, end).find((line) => line.heading !== null)
  // Includes a heading such as "Dough" above the first of several parts.
  if (part && lines[start - 1]?.heading === part.heading) start--
  const heading = lines.findLastIndex((line, index) => index < start && sectionOf(line) !== null)
  const isNear = heading !== -1 && heading >= start - MAX_LINES_BEFORE_STEPS
  if (isNear && sectionOf(lines[heading] as TextLine) === 'ingredients') start = heading + 1
  return { start, end }
}

type AmountList = { start: number; end: number; amounts: number }

function amountLists(lines: readonly Line[]): AmountList[] {
  const lists: AmountList[] = []
  for (let start = 0; start < lines.length; start++) {
    if (!isAmount(lines[start] as TextLine)) continue
    let [end, amounts, others] = [start, 0, 0]
    for (let at = start; at < lines.length && others <= MAX_LINES_BETWEEN_AMOUNTS; at++) {
      const line = lines[at] as Line
      if (isAmount(line)) amounts++
      else if (isSentence(line) || endsList(line)) break
      // Skips any other line, unless it is an ingredient without an amount, such as "Salt".
      else if (!isItemWithoutAmount(line) && !isFood(line)) {
        if (line.text !== '') others++
        continue
      }
      end = at + 1
      others = 0
    }
    lists.push({ start, end, amounts })
    start = Math.max(start, end - 1)
  }
  return lists
}

const endsList = (line: TextLine) => ![null, 'ingredients'].includes(sectionOf(line))

const isItemWithoutAmount = (line: TextLine | undefined) =>
  line?.isItem &&
  line.text.length <= MAX_INGREDIENT_LENGTH &&
  !isAboutDish(line.text) &&
  !/:\s/.test(line.text) &&
  !isSentence(line)

/**
 * Whether a line belongs to an ingredient list although it doesn't begin with an amount or a
 * bullet, such as the ingredient "Juice of 2 lemons" or the heading "For the cake".
 */
const isFood = (line: TextLine | undefined) =>
  line !== undefined &&
  !isSentence(line) &&
  (isForPart(line.text) ||
    (line.heading === null && (FOOD.test(line.text) || groupIn(line) !== null)))

/**
 * True for sentences, for instructions such as "fry the onions", and for "Fry them. Add the stock" without a full stop at
 * the end.
 */
const isSentence = (line: TextLine) => {
  const { text } = line
  const verbs = countKitchenVerbs(text)
  return (
    !isPartOfDish(text) &&
    (text.length >= MIN_STEP_LENGTH || verbs > 0) &&
    (/[\p{L}\d)][.!]["”)]?$|\p{Ll}{3}[.!]\s/u.test(text) ||
      (isInstruction(text) && !/:$/.test(text))) &&
    (verbs > 0 || !/^[\d\p{No}]/u.test(text))
  )
}

/**
 * Finds the steps in these lines. There may be a few other lines above the first step, and a single
 * one between two steps.
 */
function stepsFrom(lines: readonly Line[]): Pick<Dish, 'steps' | 'rest'> {
  let start = -1
  let end = 0
  let between = 0
  for (const [at, line] of lines.entries()) {
    const step = removeStepNumber(line.text)
    const isBelowStep = start !== -1 && between === 0
    const isIngredient = isAmount(line) && !hasTemperatureOrTime(line.text)
    if (step === null || sectionOf(line) === 'steps' || (isBelowStep && isIngredient)) continue
    // Short steps such as "Season." and "Eat with rice."
    const isEnded = /\p{Ll}[.!]$/u.test(step)
    if (start !== -1 && endsRecipe(line)) break
    const isLongItem = line.isItem && step.length >= MIN_STEP_LENGTH
    const isStep =
      isEnded ||
      isLongItem ||
      isSentence({ ...line, text: step }) ||
      (isBelowStep && isNextStep(lines, at))
    if (isStep && !isIngredient && line.heading === null) {
      if (start === -1) start = at
      end = at + 1
      between = 0
    } else if (++between > (start === -1 ? MAX_LINES_BEFORE_STEPS : 1)) break
    else if (start !== -1 && sectionOf(line) === 'notes') break
  }
  return { steps: lines.slice(Math.max(0, start), end), rest: lines.slice(end) }
}

/** Whether a line below a step is a step too, such as "Leave to rest in a warm place, covered". */
function isNextStep(lines: readonly Line[], index: number): boolean {
  const { text } = lines[index] as Line
  // A line above "Serves 4" and "200 g flour" is the name of another dish.
  const next = lines
    .slice(index + 1, index + 2 + MAX_LINES_BELOW_NAME)
    .find((one) => !isAboutDish(one.text))
  const isAboutCooking =
    text.length >= MIN_STEP_LENGTH && countKitchenVerbs(text) > 0 && !STORY_WORDS.test(text)
  return isAboutCooking && !(next && isAmount(next))
}
