import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { isAboutDish } from './dishFacts'
import { foodsIn } from './foodsIn'
import type { FoundIngredient } from './foundRecipe'
import { isForPart } from './inParts'
import { beginsWithToDo, isCooking, kitchenWords } from './kitchenWords'
import { groupIn, isMadeApart } from './recipesInLines'
import { isAside, isBelowPost, sectionOf } from './sectionOf'
import { withoutNumber } from './splitSteps'
import type { TextLine } from './textLines'
import { withTheirAmounts } from './withTheirAmounts'

const AMOUNT =
  /^[^\p{L}\d]*(?:[\d\p{No}]+(?![\d\p{No}]|[.)]\s|\p{L}{0,2}\s?(?:min|hour|serving|people|kcal|cal)))/iu

/** "Curd - 2 cups", "sugar 45 g" */
const AMOUNT_BEHIND =
  /^\p{L}[^.!?\d]{1,40}\s(?:[-–—]\s*[\d\p{No}]|[\d\p{No}][\d.,/]*\s?(?:k?g|[md]?l|oz|lbs?|cups?|tbsp|tsp)$)/u

/** How ingredients without a number begin, and the names of their parts. */
const FOOD =
  /^(?:(?:juice|zest|rind|peel|salt|pepper|oil|(?:an? )?(?:(?:large|small|big|good|generous) )?(?:little|pinch|splash|handful|dash|knob|drizzle|few|bunch|sprig))\b.{0,60})$/i

const MAX_INGREDIENT_LENGTH = 160
const MIN_AMOUNTS = 3
/** Between two amounts of a list. */
const MAX_OTHERS = 1
const MIN_SIGNS = 4
const MIN_STEP_LENGTH = 25
/** Between the ingredients and the first step: buttons, an advertisement. */
const MAX_BETWEEN = 8
/** Foods without an amount, at the end of the list. */
const MAX_LAST = 4
const MAX_LAST_LENGTH = 40
const MAX_BELOW = 200
const MAX_TRIED_LISTS = 5
/** Of lists above and below a list. */
const MAX_SPLIT_DEPTH = 20

/**
 * The lines of a text with the headings that its writer has left out: above a list of amounts, and above
 * the sentences of a kitchen that follow it. Newspapers and diaries have several dishes.
 */
export function withHeadings(lines: readonly TextLine[]): TextLine[] {
  const said = lines.flatMap((line, at) =>
    line.text === '' ? [] : inItems({ ...line, isApart: lines[at - 1]?.text === '' }),
  )
  return dishesIn(withoutReaders(said), 0).flatMap((line) =>
    line.isApart ? [heading(''), line] : line,
  )
}

type Line = TextLine & { isApart?: boolean }

/** With what stands above the first of them. */
function dishesIn(lines: readonly Line[], depth: number): Line[] {
  const dish = depth < MAX_SPLIT_DEPTH ? dishIn(lines) : null
  if (!dish) return []
  const above = lines.slice(0, dish.start)
  const others = dishesIn(above, depth + 1)
  return [...(others.length > 0 ? others : above), ...headed(dish), ...below(dish, depth + 1)]
}

type Dish = { start: number; foods: Line[]; steps: Line[]; rest: readonly Line[] }

const heading = (text: string, at = 0) => ({ text, heading: null, isItem: false, at })

const headed = ({ foods, steps }: Dish) => [
  heading('Ingredients', foods[0]?.at),
  ...foods,
  heading('Steps', steps[0]?.at),
  ...steps,
]

/** Other dishes, and parts of this one with foods and steps of their own. */
function below(dish: Dish, depth: number): Line[] {
  const [name, food] = dish.rest
  const isPart =
    name && food && isAmount(food) && (groupIn(name) !== null || isMadeApart(name.text, dish.foods))
  const first = dish.rest.findIndex((line, at) => at > 0 && isSentence(line))
  if (isPart && first !== -1 && depth < MAX_SPLIT_DEPTH) {
    const foods = dish.rest.slice(1, first)
    const part = { start: 1, foods, ...stepsFrom(dish.rest.slice(first)) }
    return [name, ...headed(part), ...below(part, depth + 1)]
  }
  return dishesIn(dish.rest, depth)
}

/** That of the longest list with a method below. Tables of what is in a food have amounts, too. */
function dishIn(lines: readonly Line[]): Dish | null {
  const lists = amountLists(lines).filter(({ amounts }) => amounts >= MIN_AMOUNTS)
  const longest = lists
    .toSorted((a, b) => b.amounts - a.amounts)
    .slice(0, MAX_TRIED_LISTS)
    .values()
  return longest.map((list) => dishAt(lines, list)).find((dish) => dish !== null) ?? null
}

function dishAt(lines: readonly Line[], list: AmountList): Dish | null {
  const { start, end } = wholeList(lines, list)
  const below = lines.slice(end, end + MAX_BELOW)
  const first = below.findIndex((line) => sectionOf(line) === 'steps') + 1
  const { steps, rest } = stepsFrom(below.slice(first))
  const method = steps.map(({ text }) => text).join(' ')
  const last = below.findIndex((line) => !isUsed(line, method))
  const foods = lines.slice(start, end + Math.min(MAX_LAST, Math.max(0, last)))
  const all = foods.map(({ text }) => ({ text, group: null }))
  const measured = withTheirAmounts(all).filter(isMeasured).length
  const [toDo, used] = [kitchenWords(method), foodsIn(all).countIn(method)]
  // The fewer measures there are, the more there has to be to do.
  const isEnough = measured > 0 && toDo + used > 1 && measured + toDo + used >= MIN_SIGNS
  const said = [...foods.map(({ text }) => text), method].join(' ')
  // In a language that nobody here knows, the foods have to be enough.
  const isRecipe = toDo === 0 ? used >= MIN_AMOUNTS : isEnough && isCooking(said)
  if (!isRecipe) return null
  return { start, foods, steps, rest: [...rest, ...lines.slice(end + MAX_BELOW)] }
}

/** "Parsley, chopped", without an amount at the end of the list. The steps say what becomes of it. */
function isUsed(line: Line, method: string): boolean {
  const { text, heading, isApart } = line
  const isShort = heading === null && text.length <= MAX_LAST_LENGTH && !/\d|[.!?:]$/.test(text)
  if (!isShort || sectionOf(line) !== null || kitchenWords(text) > 0) return false
  return !isApart || foodsIn([{ text, group: null }]).countIn(method) > 0
}

/** Those who comment below a recipe have their own, with longer lists and other times. */
export function withoutReaders<Line extends TextLine>(lines: readonly Line[]): readonly Line[] {
  const lists = amountLists(lines)
  const most = lists.reduce((count, { amounts }) => Math.max(count, amounts), 0)
  // "12 reviews" can stand between what the cook says of the dish and its recipe.
  const list = lists.find(({ amounts }) => 2 * amounts >= most)
  const step = list ? lines.findIndex((line, at) => at >= list.end && isSentence(line)) : -1
  const end = lines.findIndex((line, at) => at > step && isBelowPost(line))
  return step === -1 || end === -1 ? lines : lines.slice(0, end)
}

/** "1 cup flour, 1 egg, 200 ml milk" */
function inItems(line: Line): Line[] {
  const items = line.text.split(/[,;]\s+(?=[\d\p{No}])/u)
  const isList = items.length >= MIN_AMOUNTS && items.every((text) => AMOUNT.test(text))
  return isList ? items.map((text) => ({ ...line, text, isItem: true })) : [line]
}

/** Not "1 Heat the oven to 180 °C." */
const isAmount = ({ text }: TextLine) =>
  text.length <= MAX_INGREDIENT_LENGTH &&
  (AMOUNT.test(text) || AMOUNT_BEHIND.test(text)) &&
  !(/[.!]$/.test(text) && kitchenWords(text) > 0)

/** With what has no amount, above and below those that have one. */
function wholeList(lines: readonly TextLine[], { start, end }: AmountList) {
  // "1" is that of the first step.
  if (/^\d$/.test(lines[end - 1]?.text ?? '')) end--
  while (isWithout(lines[start - 1]) || isFood(lines[start - 1])) start--
  const part = lines.slice(start, end).find((line) => line.heading !== null)
  // "Dough", above the first of several parts
  if (part && lines[start - 1]?.heading === part.heading) start--
  // "Herbs", with neither an amount nor a dot, and then "Method"
  const rest = lines.slice(end, end + MAX_LAST).findIndex((line) => sectionOf(line) === 'steps')
  if (lines.slice(end, end + rest).every((line) => line.heading === null && !isSentence(line)))
    end += Math.max(0, rest)
  const heading = lines.findLastIndex((line, at) => at < start && sectionOf(line) !== null)
  const isNear = heading !== -1 && heading >= start - MAX_BETWEEN
  if (isNear && sectionOf(lines[heading] as TextLine) === 'ingredients') start = heading + 1
  return { start, end }
}

const isMeasured = (line: FoundIngredient) => readIngredient(line, 'metric').amount.unit !== null

type AmountList = { start: number; end: number; amounts: number }

function amountLists(lines: readonly TextLine[]): AmountList[] {
  const lists: AmountList[] = []
  for (let start = 0; start < lines.length; start++) {
    if (!isAmount(lines[start] as TextLine)) continue
    let [end, amounts, others] = [start, 0, 0]
    for (let at = start; at < lines.length && others <= MAX_OTHERS; at++) {
      const line = lines[at] as TextLine
      if (isAmount(line)) amounts++
      else if (isSentence(line) || endsList(line)) break
      // "Salt" at the end of the list has no amount.
      else if (!isWithout(line) && !isFood(line)) {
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

/** An ingredient such as "Salt". */
const isWithout = (line: TextLine | undefined) =>
  line?.isItem &&
  line.text.length <= MAX_INGREDIENT_LENGTH &&
  !isAboutDish(line.text) &&
  !/:\s/.test(line.text) &&
  !isSentence(line)

/** "Juice of 2 lemons" and "For the cake", where a list has no dots. */
const isFood = (line: TextLine | undefined) =>
  line !== undefined &&
  !isSentence(line) &&
  (isForPart(line.text) ||
    (line.heading === null && (FOOD.test(line.text) || groupIn(line) !== null)))

/** "fry the onions" is a sentence too. */
const isSentence = ({ text }: TextLine) =>
  (text.length >= MIN_STEP_LENGTH || kitchenWords(text) > 0) &&
  (/[\p{L}\d)][.!]["”)]?$/u.test(text) || (beginsWithToDo(text) && !/:$/.test(text))) &&
  (kitchenWords(text) > 0 || !/^[\d\p{No}]/u.test(text))

/** Up to the first line that isn't a step any more. */
function stepsFrom(lines: readonly Line[]): Pick<Dish, 'steps' | 'rest'> {
  let start = -1
  let end = 0
  let between = 0
  for (const [at, line] of lines.entries()) {
    const step = withoutNumber(line.text)
    const isBeside = start !== -1 && between === 0 && isAmount(line)
    if (step === null || sectionOf(line) === 'steps' || isBeside) continue
    if (start !== -1 && isAside(line)) break
    // "Season." and "Eat with rice."
    const isEnded = /\p{Ll}[.!]$/u.test(step)
    const isLongItem = line.isItem && step.length >= MIN_STEP_LENGTH
    const isStep = !isAmount(line) && (isEnded || isLongItem || isSentence({ ...line, text: step }))
    if (isStep && line.heading === null) {
      if (start === -1) start = at
      end = at + 1
      between = 0
    } else if (++between > (start === -1 ? MAX_BETWEEN : 1)) break
    else if (start !== -1 && sectionOf(line) === 'notes') break
  }
  return { steps: lines.slice(Math.max(0, start), end), rest: lines.slice(end) }
}
