import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { isAboutDish } from './dishFacts'
import { eachDishOnce } from './eachDishOnce'
import { type FoundIngredient, type FoundRecipe, recipeThatFits } from './foundRecipe'
import { isForPart, isPartOfDish, partName } from './inParts'
import { beginsWithToDo, isCooking, kitchenWords } from './kitchenWords'
import { groupIn, headOf, nameAboveList } from './recipesInLines'
import { isAside, isBelowPost, sectionOf } from './sectionOf'
import { withoutNumber } from './splitSteps'
import type { TextLine } from './textLines'
import { withTheirAmounts } from './withTheirAmounts'

const AMOUNT =
  /^[^\p{L}\d]*(?:[\d\p{No}]+(?![\d\p{No}]|[.)]\s|\p{L}{0,2}\s?(?:min|hour|serving|people|kcal|cal)))/iu

/** "1 Heat the oven to 180 °C." */
const NUMBERED_STEP = /^\d{1,2}\s?[-–]?\s+\p{Lu}\p{Ll}+\s.{15,}[.!]$/u

/** "Curd - 2 cups", "sugar 45 g" */
const AMOUNT_BEHIND =
  /^\p{L}[^.!?\d]{1,40}\s(?:[-–—]\s*[\d\p{No}]|[\d\p{No}][\d.,/]*\s?(?:k?g|[md]?l|oz|lbs?|cups?|tbsp|tsp)$)/u

/** How ingredients without a number begin, and the names of their parts. */
const FOOD =
  /^(?:(?:juice|zest|rind|peel|salt|pepper|oil|(?:an? )?(?:(?:large|small|big|good|generous) )?(?:little|pinch|splash|handful|dash|knob|drizzle|few|bunch|sprig))\b.{0,60})$/i

const LONGEST_INGREDIENT = 160
const FEWEST_AMOUNTS = 3
const FEWEST_MEASURES = 2
const FEWEST_SIGNS = 4
const SHORTEST_STEP = 25
/** Between the ingredients and the first step: buttons, an advertisement. */
const MOST_BETWEEN = 8
/** Foods without an amount, at the end of the list. */
const MOST_LAST = 4
const LONGEST_LAST = 40
/** "Save this recipe" is a button. */
const NAME_IN_STEP = /(?<!\p{L})(?!(?:from|more|recipe|them|this|with|your)(?!\p{L}))\p{L}{4,}/gu
const MOST_ABOVE = 25
const MOST_BELOW = 200
/** Of lists above and below a list. */
const DEEPEST = 20

/**
 * The recipes of a page that has no headings such as "Method": sentences of a kitchen below a list of
 * amounts. Newspapers have several, each under its name.
 */
export function recipesBelowAmounts(all: readonly TextLine[]): FoundRecipe[] {
  const lines = withoutReaders(all.filter(({ text }) => text !== '').flatMap(inItems))
  const dish = dishIn(lines)
  if (!dish) return []
  const named = eachDishOnce(namedDishes(lines))
  if (named.length > 1) return named
  const { above, ingredients, steps } = dish
  const recipe = recipeThatFits({ ...headOf(above, false), title: null, ingredients, steps })
  return recipe ? [recipe] : []
}

/** The lines of a text with the headings that its writer has left out above ingredients and steps. */
export function withHeadings(lines: readonly TextLine[], depth = 0): readonly TextLine[] {
  const all = lines.flatMap(inItems)
  const said = all.filter(({ text }) => text !== '')
  const sentences = said.map(withFullStop)
  const dish = depth < DEEPEST ? dishIn(sentences) : null
  if (!dish) return all
  const firstStep = sentences.findIndex(
    ({ text }, at) => at > dish.start && withoutNumber(text) === dish.steps[0],
  )
  const placeOf = (index: number) => (said[index] ? all.indexOf(said[index]) : all.length)
  const [food, step, end] = [placeOf(dish.start), placeOf(firstStep), placeOf(dish.end)]
  const heading = (text: string, at = 0) => ({ text, heading: null, isItem: false, at })
  return [
    ...withHeadings(all.slice(0, food), depth + 1),
    heading('Ingredients', all[food]?.at),
    ...all.slice(food, step),
    heading('Steps', all[step]?.at),
    ...all.slice(step, end),
    ...withHeadings(all.slice(end), depth + 1),
  ]
}

/** "fry the onions" is a sentence too. */
function withFullStop(line: TextLine): TextLine {
  const isOpen = beginsWithToDo(line.text) && !/[.!?:]$/.test(line.text)
  return isOpen ? { ...line, text: `${line.text}.` } : line
}

function namedDishes(lines: readonly TextLine[], depth = 0): FoundRecipe[] {
  const dish = depth < DEEPEST ? dishIn(lines) : null
  if (!dish) return []
  const { above, ingredients, steps } = dish
  const start = above.findLastIndex(isDishName)
  const title = above[start]?.text
  const recipe =
    title && recipeThatFits({ ...headOf(above.slice(start), false), title, ingredients, steps })
  const below = lines.slice(dish.end)
  // Readers have their own dishes.
  const over = below.findIndex((line) => line.heading !== null && isAside(line))
  return [
    ...namedDishes(lines.slice(0, dish.start), depth + 1),
    ...(recipe ? [recipe] : []),
    ...namedDishes(below.slice(0, over === -1 ? undefined : over), depth + 1),
  ]
}

const isDishName = (line: TextLine) =>
  line.heading !== null && !isAboutDish(line.text) && !isAside(line) && sectionOf(line) === null

function dishIn(lines: readonly TextLine[]) {
  const { start, end } = wholeList(lines)
  const below = lines.slice(end, end + MOST_BELOW)
  const first = below.findIndex((line) => sectionOf(line) === 'steps') + 1
  const { steps, rest } = stepsFrom(below.slice(first))
  const last = below.findIndex((line) => !isUsed(line, steps))
  const list = lines.slice(start, end + Math.min(MOST_LAST, Math.max(0, last)))
  const ingredients = withTheirAmounts(ingredientsIn(list))
  const measured = ingredients.filter(isMeasured)
  const others = addParts({ ingredients, steps }, rest)
  const method = steps.join(' ')
  const toDo = kitchenWords(method)
  // The fewer measures there are, the more there has to be to do.
  if (measured.length === 0 || toDo < 2 || measured.length + toDo < FEWEST_SIGNS) return null
  if (!isCooking([...ingredients.map(({ text }) => text), method].join(' '))) return null
  const above = lines.slice(Math.max(0, start - MOST_ABOVE), start)
  return { above, ingredients, steps, start, end: end + below.length - others.length }
}

/** "Parsley, chopped", without an amount at the end of the list. The steps say what becomes of it. */
function isUsed(line: TextLine, steps: readonly string[]): boolean {
  const { text, heading } = line
  const isShort = heading === null && text.length <= LONGEST_LAST && !/\d|[.!?:]$/.test(text)
  if (!isShort || sectionOf(line) !== null || kitchenWords(text) > 0) return false
  const words = steps.join(' ').toLowerCase().match(NAME_IN_STEP) ?? []
  return words.some((word) => text.toLowerCase().includes(word))
}

/**
 * "For the sauce", with its own foods and what to do with them, below the rest of the dish. Gives the
 * lines below it all.
 */
function addParts(
  dish: Pick<FoundRecipe, 'ingredients' | 'steps'>,
  below: readonly TextLine[],
): readonly TextLine[] {
  const [name, food] = below
  // "Vinaigrette (recipe follows)", and "Vinaigrette (makes 1 cup)"
  const [own = ''] = name?.text.split(/\s?[(:]/, 1) ?? []
  const isPart =
    name &&
    (isPartOfDish(name.text) ||
      (name.heading === null && groupIn(name)) ||
      (own !== '' && dish.ingredients.some(({ text }) => text.startsWith(`${own} (`))))
  const end = below.findIndex((line, at) => at > 0 && isSentence(line))
  if (!isPart || !food || !isAmount(food) || end === -1) return below
  const { steps, rest } = stepsFrom(below.slice(end))
  dish.ingredients.push(...withTheirAmounts(ingredientsIn(below.slice(1, end), partName(own))))
  dish.steps.push(...steps)
  return addParts(dish, rest)
}

/** Those who comment can have longer lists. */
function withoutReaders(lines: readonly TextLine[]): readonly TextLine[] {
  let measured = 0
  const end = lines.findIndex((line) => {
    if (isAmount(line) && isMeasured({ text: line.text, group: null })) measured++
    return measured >= FEWEST_MEASURES && isBelowPost(line)
  })
  return end === -1 ? lines : lines.slice(0, end)
}

/** "1 cup flour, 1 egg, 200 ml milk" */
function inItems(line: TextLine): TextLine[] {
  const items = line.text.split(/[,;]\s+(?=[\d\p{No}])/u)
  const isList = items.length >= FEWEST_AMOUNTS && items.every((text) => AMOUNT.test(text))
  return isList ? items.map((text) => ({ ...line, text, isItem: true })) : [line]
}

const isNumberedStep = (text: string) => NUMBERED_STEP.test(text) && kitchenWords(text) > 0

const isAmount = ({ text }: TextLine) =>
  text.length <= LONGEST_INGREDIENT &&
  (AMOUNT.test(text) || AMOUNT_BEHIND.test(text)) &&
  !isNumberedStep(text)

/** With what has no amount, above and below those that have one. */
function wholeList(lines: readonly TextLine[]): { start: number; end: number } {
  let { start, end } = longestList(lines)
  // "1" is that of the first step.
  if (/^\d$/.test(lines[end - 1]?.text ?? '')) end--
  while (isWithout(lines[start - 1]) || isFood(lines[start - 1])) start--
  const part = lines.slice(start, end).find((line) => line.heading !== null)
  // "Dough", above the first of several parts
  if (part && lines[start - 1]?.heading === part.heading) start--
  // "Herbs", with neither an amount nor a dot, and then "Method"
  const rest = lines.slice(end, end + MOST_LAST).findIndex((line) => sectionOf(line) === 'steps')
  if (lines.slice(end, end + rest).every((line) => line.heading === null && !isSentence(line)))
    end += Math.max(0, rest)
  const heading = lines.findLastIndex((line, at) => at < start && sectionOf(line) !== null)
  const isNear = heading !== -1 && heading >= start - MOST_BETWEEN
  if (isNear && sectionOf(lines[heading] as TextLine) === 'ingredients') start = heading + 1
  return { start, end }
}

const isMeasured = (line: FoundIngredient) => readIngredient(line, 'metric').amount.unit !== null

function longestList(lines: readonly TextLine[]): { start: number; end: number } {
  let longest = { start: 0, end: 0, amounts: FEWEST_AMOUNTS - 1 }
  for (let start = 0; start < lines.length; start++) {
    if (!lines[start] || !isAmount(lines[start] as TextLine)) continue
    let [end, amounts] = [start, 0]
    for (let at = start; at < lines.length; at++) {
      const line = lines[at] as TextLine
      if (isAmount(line)) {
        amounts++
        end = at + 1
      } else if (isSentence(line) || endsList(line) || at - end >= 2) break
      // "Salt" at the end of the list has no amount.
      else if (isWithout(line) || isFood(line)) end = at + 1
    }
    if (amounts > longest.amounts) longest = { start, end, amounts }
    start = Math.max(start, end - 1)
  }
  return longest
}

const endsList = (line: TextLine) => ![null, 'ingredients'].includes(sectionOf(line))

/** An ingredient such as "Salt". */
const isWithout = (line: TextLine | undefined) =>
  line !== undefined &&
  (line.isItem || /^[•▪◦✅]/u.test(line.text)) &&
  line.text.length <= LONGEST_INGREDIENT &&
  !isAboutDish(line.text) &&
  !isSentence(line)

/** "Juice of 2 lemons" and "For the cake", where a list has no dots. */
const isFood = (line: TextLine | undefined) =>
  line !== undefined &&
  !isSentence(line) &&
  (isForPart(line.text) ||
    (line.heading === null && (FOOD.test(line.text) || groupIn(line) !== null)))

const isSentence = ({ text }: TextLine) =>
  (text.length >= SHORTEST_STEP || kitchenWords(text) > 0) &&
  /[\p{L}\d)][.!]["”)]?$/u.test(text) &&
  (isNumberedStep(text) || !/^[\d\p{No}]/u.test(text))

function ingredientsIn(lines: readonly TextLine[], part: string | null = null): FoundIngredient[] {
  let group = part
  return lines.flatMap((line, at) => {
    const name = isAmount(line) ? null : (groupIn(line) ?? nameAboveList(line, lines[at + 1]))
    if (name === null) return { text: line.text.replace(/^[•▪◦✅\s]+/u, ''), group }
    group = name
    return []
  })
}

/** And the lines from the one on that isn't a step any more. */
function stepsFrom(lines: readonly TextLine[]): { steps: string[]; rest: readonly TextLine[] } {
  const steps: string[] = []
  let end = 0
  let between = 0
  for (const [at, line] of lines.entries()) {
    const step = withoutNumber(line.text)
    if (step === null || sectionOf(line) === 'steps') continue
    if (steps.length > 0 && isAside(line)) break
    const isLong = step.length >= SHORTEST_STEP
    // "Season." and "Eat with rice."
    const isNext = /\p{Ll}[.!]$/u.test(step)
    const isStep = line.isItem
      ? !isAmount(line) && (isLong || isNext || kitchenWords(step) > 0)
      : isNext || isSentence({ ...line, text: step })
    if (isStep && line.heading === null) {
      steps.push(step)
      end = at + 1
      between = 0
    } else if (++between > (steps.length > 0 ? 1 : MOST_BETWEEN)) break
    else if (steps.length > 0 && sectionOf(line) === 'notes') break
  }
  return { steps, rest: lines.slice(end) }
}
