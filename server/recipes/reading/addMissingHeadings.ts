import { recipeAmountUsesHousehold } from '@fendles/core/recipes/amounts/amountUnits'
import { isCountedFood } from '@fendles/core/recipes/amounts/countedUnits'
import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { isAmount, MAX_INGREDIENT_LENGTH, splitFoods } from './amountLines'
import { createFoodFinder } from './createFoodFinder'
import { isAboutDish } from './dishFacts'
import type { FoundIngredient } from './foundRecipe'
import { isForPart, isKnownPart, isPartOfDish } from './groupIngredients'
import { joinAmountsWithFoods } from './joinAmountsWithFoods'
import {
  beginsWithInstruction,
  countKitchenVerbs,
  hasOvenTemperature,
  hasTemperatureOrTime,
  isCooking,
  isInstruction,
  STORY_WORDS,
  saysToCombine,
} from './kitchenWords'
import { groupIn } from './readSections'
import { isIngredientOf } from './recipesInLines'
import { endsRecipe, isBelowPost, sectionOf } from './sectionOf'
import { removeStepNumber } from './splitSteps'
import { isRemark, isTyped, type TextLine } from './textLines'

/** Ingredients without a number at the start: "Juice of 2 lemons", "a pinch of salt" */
const FOOD =
  /^(?:(?:juice|zest|rind|peel|salt|pepper|oil|(?:an? )?(?:(?:large|small|big|good|generous) )?(?:little|pinch|splash|handful|dash|knob|drizzle|few|bunch|sprig))\b.{0,60})$/i

const MIN_AMOUNTS = 3
const MAX_LINES_BETWEEN_AMOUNTS = 1
/** A recipe needs this many signs: ingredients with a unit, kitchen verbs, and foods named in the method. */
const MIN_SIGNS = 4
const MIN_VERBS_WITHOUT_UNITS = 3
/** In a list without units, such as one of headlines, a long text below it can mention kitchen verbs by chance. */
const MAX_LENGTH_PER_VERB = 300
/** If fewer ingredients have a unit, such as one in fifty, it is probably no unit. */
const MIN_SHARE_WITH_UNITS = 0.1
const MIN_SPOONS = 2
const MIN_STEP_LENGTH = 25
/** How many lines, such as buttons or an advertisement, may come between the ingredients and the first step. */
const MAX_LINES_BEFORE_STEPS = 8
const MAX_LENGTH_WITHOUT_AMOUNT = 40
const MAX_LINES_BELOW_LIST = 200
/** How many lines such as "Serves 4" may come between the name of a dish and its ingredients. */
const MAX_LINES_BELOW_NAME = 2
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
  const found = depth < MAX_SPLIT_DEPTH ? findLongestDish(lines) : null
  if (!found) return []
  const dish = withPartsBelow(found)
  const above = lines.slice(0, dish.start)
  const others = findDishes(above, depth + 1)
  const last = others.at(-1)
  const further = findFurtherDishes(dish, depth + 1)
  // The first line is the name of the dish, even if it isn't a heading.
  const name = Math.max(0, above.findLastIndex(isHeading))
  const first = last ? NO_LINES : linesOfSameDish(above.slice(name + 1), isMeasuredOrCounted)
  const next = dish.rest.findIndex(isHeading)
  const rest = next === -1 ? dish.rest : dish.rest.slice(0, next)
  // Amounts below the method can also be a shopping list.
  const more = further.length > 0 ? NO_LINES : linesOfSameDish(rest, isMeasuredBySpoon)
  const isOnlyDish = !last && further.length === 0
  const foods = [
    ...first.foods,
    ...(isOnlyDish ? foodsBelowName(above, dish.foods[0]) : []),
    ...dish.foods,
    ...more.foods,
  ]
  const moved = new Set([...foods, ...first.steps])
  return [
    ...others,
    ...(last
      ? nameAtEnd(above.slice(above.indexOf(last) + 1))
      : above.filter((line) => !moved.has(line))),
    ...withHeadings({ foods, steps: [...first.steps, ...dish.steps, ...more.steps] }),
    ...further,
  ]
}

const isHeading = (line: Line) => line.heading !== null || sectionOf(line) !== null

type Parts = Pick<Dish, 'foods' | 'steps'>
const NO_LINES: Parts = { foods: [], steps: [] }

/**
 * Finds what somebody typed above a dish's longest list or below its method: "Preheat the oven", or two ingredients for
 * the topping. Ignores the amounts if none of them passes `isIngredient`.
 */
function linesOfSameDish(
  lines: readonly Line[],
  isIngredient: (line: FoundIngredient) => boolean,
): Parts {
  if (!lines.every(isTyped)) return NO_LINES
  const hasFoods = lines.some((line) => isAmount(line) && isIngredient({ ...line, group: null }))
  const isAboveAmount = (index: number) => isAmount(lines[index + 1] ?? NO_LINE)
  return {
    foods: lines.filter(
      (line, index) =>
        hasFoods && (isAmount(line) || isFood(line) || (isAboveAmount(index) && !isSentence(line))),
    ),
    steps: lines.filter(
      (line) =>
        // "Baking" alone is a heading.
        line.text.includes(' ') &&
        isSentence(line) &&
        (countKitchenVerbs(line.text) >= MIN_VERBS_WITHOUT_UNITS ||
          (beginsWithInstruction(line.text) && !isAboutDish(line.text))),
    ),
  }
}

/**
 * Finds ingredients right above the first known amount, such as "Corn tortillas", or "Eight sausages" and "Two onions".
 * Only the name of the dish may be above them.
 */
function foodsBelowName(above: readonly Line[], amount: Line = NO_LINE): readonly Line[] {
  // "Hi Tom," and "Serves 4" are neither names nor foods.
  const [, ...foods] = above.filter(({ text }) => !/[,:]$/.test(text) && !isAboutDish(text))
  const isBlock = foods.at(-1) === above.at(-1) && [...foods.slice(1), amount].every(isAttached)
  const areFoods = foods.length === 1 || foods.every(({ text }) => readAmount(text) !== null)
  return isBlock && areFoods && !foods.some(isSentence) ? foods : []
}

/**
 * Adds the ingredients of parts that somebody typed right below the method, such as "Crumble" above "100 g flour".
 * `findFurtherDishes` reads parts with their own steps.
 */
function withPartsBelow(dish: Dish): Dish {
  const { foods, rest } = dish
  const isName = (index: number) => isPartAboveAmount(rest[index], rest[index + 1])
  if (!isName(0)) return dish
  const end = rest.findIndex(
    (line, index) =>
      isSentence(line) ||
      !(isName(index) || isAmount(line) || isItemWithoutAmount(line) || isInBlock(line)),
  )
  if (isSentence(rest[end] ?? NO_LINE)) return dish
  const parts = end === -1 ? rest : rest.slice(0, end)
  return { ...dish, foods: [...foods, ...parts], rest: rest.slice(parts.length) }
}

const isPartAboveAmount = (name: Line = NO_LINE, food: Line = NO_LINE) =>
  isTyped(name) && isKnownPart(name.text) && isAmount(food)

/** Between two dishes, only the block with the name of the second one matters. */
function nameAtEnd(lines: readonly Line[]): readonly Line[] {
  const heading = lines.findLastIndex((line) => line.heading !== null)
  if (heading !== -1) return lines.slice(heading)
  const name = lines.findLastIndex(({ text }) => !isAboutDish(text))
  const start = lines.findLastIndex(({ isApart }, index) => index <= name && isApart)
  return lines.slice(Math.max(0, start))
}

type Dish = { start: number; foods: Line[]; steps: Line[]; rest: readonly Line[] }

const plainLine = (text: string, at = 0) => ({ text, heading: null, isItem: false, at })
const NO_LINE = plainLine('')

const withHeadings = ({ foods, steps }: Parts) => [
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
    (groupIn(name) !== null ||
      isPartAboveAmount(name, food) ||
      isIngredientOf(name.text, dish.foods))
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
  // In notes, "Method" below any other heading belongs to the next dish.
  const next = below.findIndex(
    (line) => sectionOf(line) === 'steps' || (isTyped(line) && line.heading !== null),
  )
  const heading = next !== -1 && sectionOf(below[next] as Line) === 'steps' ? next : -1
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
  if (foods.every(isTyped) && verbs > 0 && isSurelyRecipe(all, method)) return dish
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
 * Whether a line between the last amount and the first step, such as "Parsley, chopped", is an ingredient. Everything that
 * somebody typed there is. On web pages, the steps must mention the food unless it is in the same list.
 */
function isStillIngredient(line: Line, method: string): boolean {
  if (isTyped(line)) return true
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
  const hasNames = lines.slice(start, end).some((_, index) => isPartName(lines, start + index))
  if (hasNames && isPartName(lines, start - 1)) start--
  const heading = lines.findLastIndex((line, index) => index < start && sectionOf(line) !== null)
  const isNear = heading !== -1 && heading >= start - MAX_LINES_BEFORE_STEPS
  if (isNear && sectionOf(lines[heading] as TextLine) === 'ingredients') start = heading + 1
  return { start, end }
}

/** Whether this is a name such as "Dough", right above amounts but apart from the lines before it. */
function isPartName(lines: readonly Line[], index: number): boolean {
  const [line, next] = [lines[index], lines[index + 1]]
  const isAboveAmount = next !== undefined && isAttached(next) && isAmount(next)
  // The first line is the name of the dish.
  return isAboveAmount && index > 0 && line?.isApart === true && !isAmount(line) && !isFood(line)
}

/**
 * Whether this line is right below another one. That only happens in notes: on web pages, empty lines surround every
 * line outside a list.
 */
const isAttached = ({ isApart, isItem }: Line) => isApart === false && !isItem

const isNumbered = (line: Line | undefined) => line?.mark === 'number'

const isMeasuredBySpoon = (line: FoundIngredient) =>
  recipeAmountUsesHousehold(readIngredient(line, 'metric').amount)

/** Yoghurt and cream are sold by the cup too. */
const isWholeCup = (line: FoundIngredient) => {
  const { unit, value } = readIngredient(line, 'metric').amount
  return unit === 'cup' && Number.isInteger(value)
}

/** Nobody shops by the spoon or half cup, so such a list belongs to a recipe, however little is said about cooking it. */
function hasSpoons(foods: readonly FoundIngredient[]): boolean {
  const measured = foods.filter(isMeasuredBySpoon)
  return measured.length >= Math.max(MIN_SPOONS, foods.length / 4) && !measured.every(isWholeCup)
}

/**
 * Shopping lists have no spoons, no oven's temperature and nothing to mix, so little else needs to be said about the
 * foods.
 */
export const isSurelyRecipe = (foods: readonly FoundIngredient[], method: string) =>
  hasSpoons(foods) ||
  hasOvenTemperature(method) ||
  (saysToCombine(method) && 2 * foods.filter(isMeasuredOrCounted).length >= foods.length)

const isMeasured = (line: FoundIngredient) => readIngredient(line, 'metric').amount.unit !== null

const isMeasuredOrCounted = (line: FoundIngredient) =>
  isMeasured(line) || line.text.split(' ').some(isCountedFood)

type AmountList = { start: number; end: number; amounts: number }

function amountLists(lines: readonly Line[]): AmountList[] {
  const lists: AmountList[] = []
  for (let start = 0; start < lines.length; start++) {
    if (!isAmount(lines[start] as TextLine)) continue
    let [end, amounts, others] = [start, 0, 0]
    for (let at = start; at < lines.length && others <= MAX_LINES_BETWEEN_AMOUNTS; at++) {
      const line = lines[at] as Line
      const isBelowGap = others > 0 && lines[end]?.isApart
      // "2 eggs" above "1. Boil water"
      const isNumberedStep = isNumbered(line) && !isNumbered(lines[start])
      if (isAmount(line)) amounts++
      else if (isRemark(line)) continue
      else if (isSentence(line) || endsList(line) || isNumberedStep) break
      // Skips any other line, unless it is an ingredient without an amount, such as "Salt".
      else if (!isItemWithoutAmount(line) && !isFood(line) && (isBelowGap || !isInBlock(line))) {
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

/** True for "Thyme" right below "2 eggs". */
const isInBlock = (line: Line) =>
  isAttached(line) &&
  line.heading === null &&
  !isAboutDish(line.text) &&
  !hasTemperatureOrTime(line.text)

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
 * True for sentences, for instructions such as "fry the onions" and "everything in the oven, bake 20 min", and for "Fry
 * them. Add the stock" without a full stop at the end.
 */
const isSentence = (line: TextLine) => {
  const { text } = line
  const verbs = countKitchenVerbs(text)
  const isTimed = isTyped(line) && verbs > 0 && hasTemperatureOrTime(text) && !isAboutDish(text)
  return (
    !isPartOfDish(text) &&
    (text.length >= MIN_STEP_LENGTH || verbs > 0) &&
    (/[\p{L}\d)][.!]["”)]?$|\p{Ll}{3}[.!]\s/u.test(text) ||
      ((isInstruction(text) || isTimed) && !/:$/.test(text))) &&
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
    // "Roast chicken" above "1 chicken" is another dish.
    const isName = (!isEnded && isPartName(lines, at)) || isHeadingAboveAmounts(lines, at)
    if (start !== -1 && (endsRecipe(line) || isName)) break
    const isLongItem = line.isItem && step.length >= MIN_STEP_LENGTH
    // "1. The sauce" above plain text is only a name.
    const isInOrder = isNumbered(line) && (isNumbered(lines[at - 1]) || isNumbered(lines[at + 1]))
    const isStep =
      isEnded ||
      isLongItem ||
      isInOrder ||
      isSentence({ ...line, text: step }) ||
      (isBelowStep && isNextStep(lines, at))
    if (isStep && !isIngredient && line.heading === null) {
      if (start === -1) start = at
      end = at + 1
      between = 0
    } else if (start === -1 && isAttached(line)) continue
    else if (++between > (start === -1 ? MAX_LINES_BEFORE_STEPS : 1)) break
    else if (start !== -1 && sectionOf(line) === 'notes') break
  }
  return { steps: lines.slice(topOfBlock(lines, start), end), rest: lines.slice(end) }
}

/** Whether somebody typed this heading for another dish or part, with its ingredients below. */
function isHeadingAboveAmounts(lines: readonly Line[], index: number): boolean {
  const line = lines[index] as Line
  if (line.heading === null || !isTyped(line)) return false
  const below = lines.slice(index + 1, index + 1 + MAX_LINES_BEFORE_STEPS)
  const next = below.findIndex(isHeading)
  const section = next === -1 ? below : below.slice(0, next)
  // Steps can begin with an amount too.
  return 2 * section.filter(isAmount).length > section.length
}

/** Whether a line below a step is a step too, such as "Lemon + salt" below "Rest 15 mins". */
function isNextStep(lines: readonly Line[], index: number): boolean {
  const [above, line] = [lines[index - 1], lines[index]]
  if (!line) return false
  const { text, isItem, isApart, mark } = line
  // On web pages, short items below the steps are often links.
  const isInSameBlock = isApart === false && mark === above?.mark && (!isItem || mark !== undefined)
  const isAboutCooking =
    text.length >= MIN_STEP_LENGTH && countKitchenVerbs(text) > 0 && !STORY_WORDS.test(text)
  // A line above "Serves 4" and "200 g flour" is the name of another dish.
  const next = lines
    .slice(index + 1, index + 2 + MAX_LINES_BELOW_NAME)
    .find((one) => !isAboutDish(one.text))
  return (isInSameBlock || isAboutCooking) && !(next && isAmount(next))
}

/**
 * Finds the top of the block that contains the first known step. Its first lines can lack a known verb, such as "Onion
 * and garlic in the pan" above "Fry for 5 min".
 */
function topOfBlock(lines: readonly Line[], start: number): number {
  let top = start
  while (top > 0 && isAttached(lines[top] as Line) && !isAmount(lines[top - 1] as Line)) top--
  return lines[top]?.isApart ? top : Math.max(0, start)
}
