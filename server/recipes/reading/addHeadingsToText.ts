import { beginsWithFood, isAmount, isMeasured } from './amountLines'
import {
  beginsWithServings,
  endsWithServings,
  isAboutDish,
  MAX_LINES_BELOW_NAME,
} from './dishFacts'
import { FULL_STOP_INSIDE, isLabel } from './isLabel'
import {
  beginsWithInstruction,
  countKitchenVerbs,
  hasTemperatureOrTime,
  isInstruction,
  isSoldAsFood,
  saysToCombine,
} from './kitchenWords'
import { isForPart, isKnownPart, isPartOfDish } from './partNames'
import { isListedFood } from './recipesInSentences'
import { sectionOf } from './sectionOf'
import { isRemark, plainLine, type TextLine } from './textLines'

type Line = TextLine & {
  /** Whether an empty line is above. */
  isApart: boolean
  hasAmount: boolean
  /** Above 0 if the line reads like an ingredient, below 0 if it reads like a step. */
  score: number
  /** Whether this is a step such as "Mix: 2 eggs, 1 cup milk", which was typed above its foods. */
  isAboveFoods?: boolean
}
type Kind = 'food' | 'step'

/** "Roast chicken" can be the name of a dish. Longer instructions can't. */
const MIN_NAME_SCORE = -5
/** Below the steps, lines with a higher score may be a signature or another remark. */
const MAX_STEP_SCORE = -3
/** An instruction such as "Mix:" lists no more foods than this, so that long lists are read in linear time. */
const MAX_FOODS_OF_STEP = 30
/** Names of parts are shorter. */
const FIVE_WORDS = /^(?:\S+ ){4}/
/** A line with this many kitchen verbs is an instruction, even if it doesn't begin with one. */
const MIN_VERBS = 3

/**
 * Adds the headings "Ingredients" and "Steps" to each dish in a note or file. People also type instructions above and
 * between the foods, so this moves every line below its heading.
 */
export function addHeadingsToText(all: readonly TextLine[]): TextLine[] {
  const lines = withNamedServings(all).flatMap((line, at) =>
    line.text === '' ? [] : withScore(line, all[at - 1]?.text === ''),
  )
  const starts = findDishes(lines)
  return starts.flatMap((start, index) => withHeadings(lines.slice(start, starts[index + 1])))
}

/** Finds the servings in "12 muffins" above a list with bullets, and returns "Makes 12 muffins" instead. */
function withNamedServings(lines: readonly TextLine[]): readonly TextLine[] {
  const first = lines.findIndex(isAmount)
  const [line, ...below] = lines.slice(first).filter(({ text }) => text !== '')
  const isAboveList = below.length > 1 && below.slice(0, 2).every((food) => food.isItem)
  const isCount =
    line && !line.isItem && !isAboutDish(line.text) && /^~?\d+(?: \p{L}{3,}){1,2}$/u.test(line.text)
  const isServings = isCount && isAboveList && !isMeasured({ text: line.text, group: null })
  return isServings
    ? lines.with(first, { ...line, text: `Makes ${line.text.replace('~', '')}` })
    : lines
}

/** Finds the first line of each dish. All but the first begin with a name below the steps of the one before. */
function findDishes(lines: readonly Line[]): number[] {
  const starts = [0]
  let above: Kind | null = null
  // "Cream together:" can be between the name and the foods.
  const withSteps = lines.map(withFoodsBelow)
  for (const [at, { hasAmount, score }] of lines.entries()) {
    // The first line is the name of the dish, even if it's "Chicken soup".
    const isListed = at > (starts.at(-1) ?? 0) + 1 && lines.slice(at - 1, at + 1).every(isFood)
    if (above === 'step' && isName(score > 0 ? withSteps : lines, at)) {
      starts.push(at)
      above = null
    } else if (hasAmount || isListed) above = 'food'
    else if (above && score < 0) above = 'step'
  }
  return starts
}

/** True for "2 eggs" and "Salt". */
const isFood = ({ text, hasAmount, score }: Line) => hasAmount || (score > 0 && isSoldAsFood(text))

/** True for "Pancakes" and "Dough" above "2 eggs", but not for "Salt" between two other lines. */
function isName(lines: readonly Line[], at: number): boolean {
  const { text, hasAmount, isApart, score } = lines[at] as Line
  const below = lines.slice(at + 1, at + 2 + MAX_LINES_BELOW_NAME)
  const next = below.find((line) => line.score >= 0 && !isAboutDish(line.text))
  if (hasAmount || !next?.hasAmount || score < MIN_NAME_SCORE || isPartOfDish(text)) return false
  const isBesideGap = isApart || below[0]?.isApart === true
  return (
    !/[,.!]$/.test(text) &&
    !GOES_ON.test(text) &&
    (isBesideGap || (score > 0 && !isSoldAsFood(text)))
  )
}

function withHeadings(all: readonly Line[]): TextLine[] {
  const hasMethod = all.some((line) => sectionOf(line) === 'steps')
  // Above "Method", "Brown the meat:" is the name of a part.
  const lines = hasMethod ? all : all.map(withFoodsBelow)
  const kinds = findKinds(lines)
  const name = findName(lines)
  const list = lines.findIndex(({ score }) => score === HEADING_SCORE)
  const firstAmount = lines.findIndex(({ hasAmount }) => hasAmount)
  const listStart = lines.findLastIndex(({ isApart }, at) => isApart && at <= firstAmount)
  // Above "Method", sentences before the first amount are an introduction.
  const introductionEnd = hasMethod ? kinds.lastIndexOf('step', Math.max(0, firstAmount)) : -1
  const nameLevel = lines[name]?.heading ?? Number.POSITIVE_INFINITY
  const firstFood = lines.findIndex(
    ({ text, heading, hasAmount }, at) =>
      hasAmount ||
      (at > Math.max(name, introductionEnd) &&
        kinds[at] === 'food' &&
        // "Cod (4 pieces)" is a food, but "Servings: 4" isn't.
        !isAboutDish(text.replace(/\(.*\)$/, '')) &&
        // "Source: Grandma", "https://page.test/soup"
        !/^[\p{L} ]+:\s?\S/u.test(text) &&
        // "From Aunt Ada" and "For this, you'll need:" can be between the name and the list, but "Crust:" names a part.
        (at >= listStart ||
          (heading ?? 0) > nameLevel ||
          /(?<!need):$/i.test(text) ||
          isSoldAsFood(text))),
  )
  const start = list === -1 ? firstFood : list
  if (start === -1 || !kinds.includes('step')) return []
  const above = lines.filter((line, at) => at < start && (at <= name || !isStep(line)))
  const introduction = new Set(above)
  const rest = lines.slice(0, endOfSteps(lines, kinds))
  const linesOf = (kind: Kind) =>
    rest.filter((line, at) => kinds[at] === kind && !introduction.has(line))
  return [
    ...above.map((line) => (line === lines[name] ? { ...line, heading: line.heading ?? 1 } : line)),
    ...withHeading('Ingredients', linesOf('food')),
    ...withHeading('Steps', linesOf('step')),
  ].flatMap<TextLine>((line) => ('isApart' in line && line.isApart ? [plainLine(''), line] : line))
}

/**
 * Above foods, "Cream well:" is an instruction and not the name of a part. Adds the foods to it, so that it makes sense as a
 * step.
 */
function withFoodsBelow(line: Line, at: number, lines: readonly Line[]): Line {
  if (at === 0 || !GOES_ON.test(line.text) || !saysWhatToDo(line.text)) return line
  const below = lines.slice(at + 1, at + 1 + MAX_FOODS_OF_STEP)
  const end = below.findIndex(
    (food, index) => !isFood(food) || (food.isApart && below[index - 1]?.isApart === false),
  )
  const foods = end === -1 ? below : below.slice(0, end)
  if (foods.length === 0) return line
  const list = foods.map((food) => food.text).join(', ')
  return { ...line, text: `${line.text} ${list}`, score: -HEADING_SCORE, isAboveFoods: true }
}

/** True for "Mix:" and "In a bowl, beat until fluffy:", but not for "For the roast:", "Cream filling:" and "Dry mix:". */
function saysWhatToDo(label: string): boolean {
  const [, start = label, end = ''] = /^(.*)\s(\p{L}+):$/u.exec(label) ?? []
  const isName = isForPart(label) || (isKnownPart(end) && !FIVE_WORDS.test(label))
  return !isName && (countKitchenVerbs(start) > 0 || saysToCombine(start))
}

/** The end of an instruction that the foods below complete: "Mix:", "Then add" */
const GOES_ON = /:$|(?:^|\s)(?:add|together)$/i

const GREETING =
  /^(?:hi|hello|hey|dear|hallo|liebe[rs]?|salut|bonjour|coucou|chère?|hola|querid[ao]|ciao|car[ao])(?!\p{L})/iu

/** Finds the line with the dish's name. In a mail, it is right above the foods, below "Hi Tom, here you go". */
function findName(lines: readonly Line[]): number {
  const isName = (line: Line | undefined, at = 0) =>
    line !== undefined &&
    line.mark !== 'number' &&
    !/[,:.]$/.test(line.text) &&
    // "- Olive oil" above "- 2 onions"
    !(line.isItem && lines[at + 1]?.isItem && lines[at + 1]?.isIndented === line.isIndented)
  const food = lines.findIndex(({ hasAmount }) => hasAmount)
  if (food > 1 && isMail(lines) && isName(lines[food - 1], food - 1)) return food - 1
  const first = lines.findIndex(isName)
  return food === -1 || first <= food ? first : -1
}

const isMail = ([first]: readonly Line[]) => GREETING.test(first?.text ?? '')

/** Finds where the block with the last step ends, or the one with a part below it, such as "Crumble". */
function endOfSteps(lines: readonly Line[], kinds: readonly Kind[]): number {
  const steps = lines.filter(({ score }, at) => kinds[at] === 'step' && score <= MAX_STEP_SCORE)
  const isCooking = ({ text }: Line) => countKitchenVerbs(text) > 0 || hasTemperatureOrTime(text)
  // A mail can end with "See you on Sunday!". Other steps without a known verb can be in another language.
  const isInRecipe = (line: Line) => !line.text.endsWith('!') || isCooking(line)
  const lastStep = (isMail(lines) && steps.findLast(isInRecipe)) || steps.at(-1)
  // The foods of "Mix together:" are below it.
  const lastLine = lastStep?.isAboveFoods ? lines.findLast(({ hasAmount }) => hasAmount) : lastStep
  const last = lastLine ? lines.lastIndexOf(lastLine) : -1
  const isPart = (line: Line | undefined) => line !== undefined && isKnownPart(line.text)
  const end = lines.findIndex(
    (line, at) =>
      at > last &&
      line.isApart &&
      !isPart(line) &&
      !isPart(lines[at - 1]) &&
      !beginsWithServings(line.text),
  )
  return end === -1 ? lines.length : end
}

const isStep = ({ text, score, isAboveFoods }: Line) =>
  isAboveFoods ||
  (score < 0 &&
    !beginsWithServings(text) &&
    (isInstruction(text) || countKitchenVerbs(text) >= MIN_VERBS))

function withHeading(text: string, lines: readonly Line[]): TextLine[] {
  const [first] = lines
  const heading = plainLine(text, first?.at)
  return first && sectionOf(first) === sectionOf(heading) ? [...lines] : [heading, ...lines]
}

/** "The" and similar words, which are rare in ingredients */
export const ARTICLE =
  /(?<!\s(?:at|for))\s(?:the|it|them|into|until|die|den|das|le|la|les|el|il)\s/i
const FOUR_WORDS = /\S \S+ \S+ \S/
const FULL_STOP = /[\p{L}\d)](?<!\.\p{L})[.!]$/u

/** What speaks for a step, and how much. These numbers and the costs below were fitted to a thousand recipes. */
const SIGNS: readonly [number, (text: string) => boolean][] = [
  [8, isInstruction],
  [8, hasTemperatureOrTime],
  [8, (text) => (FULL_STOP.test(text) && FOUR_WORDS.test(text)) || FULL_STOP_INSIDE.test(text)],
  [4, (text) => ARTICLE.test(text)],
  [1.5, (text) => FOUR_WORDS.test(text)],
]
const SCORE_WITH_AMOUNT = 8
const SCORE_WITHOUT_AMOUNT = 3
const HEADING_SCORE = 20

/** "7-Up cake", "3 ingredient scones" and "1-2-3-4 cake" are names, but "14-oz can of tomatoes" is a food. */
const NUMBERED_NAME =
  /^\d+(?:(?:-\d+){2}|[ -]ingredient(?!s)|-(?!(?:oz|ounce|lb|pound|in|inch|cm|k?g|m?l|cup)(?!\p{L}))\p{L})/iu

function withScore(line: TextLine, isApart: boolean): Line {
  const { text } = line
  const other = { ...line, isApart, hasAmount: false, score: 0 }
  if (isLabel(text) || isPartOfDish(text) || isRemark(line) || NUMBERED_NAME.test(text))
    return other
  const section = sectionOf(line)
  if (section)
    return { ...other, score: section === 'ingredients' ? HEADING_SCORE : -HEADING_SCORE }
  // "180 for 25 mins" and "Add 2 eggs" are steps, but "2 cups water (40 °C)" isn't.
  const isMeasured =
    isAmount(line) &&
    !endsWithServings(text) &&
    !hasTemperatureOrTime(text.replace(/[(,–—-].*/, ''))
  if (isMeasured && (beginsWithFood(text) || !beginsWithInstruction(text)))
    return { ...other, hasAmount: true, score: SCORE_WITH_AMOUNT }
  // "Curry powder (any kind. I like it hot)" is a food, whatever the brackets say.
  if (isFoodName({ ...line, text: text.replace(/\s*\(.*\)$/, '') }))
    return { ...other, score: SCORE_WITHOUT_AMOUNT }
  const signs = SIGNS.filter(([, isTrue]) => isTrue(text))
  // People number their steps far more often than their ingredients.
  const start = line.mark === 'number' ? -SCORE_WITHOUT_AMOUNT : SCORE_WITHOUT_AMOUNT
  return { ...other, score: signs.reduce((sum, [score]) => sum - score, start) }
}

/** True for "Spinach or frozen peas", but not for "Chicken, 10 mins" and "Butter all over the chicken". */
const isFoodName = (line: TextLine) =>
  isListedFood(line) &&
  isSoldAsFood(line.text) &&
  !ARTICLE.test(line.text) &&
  !hasTemperatureOrTime(line.text)

/** What changing from steps to foods, or from foods to steps, costs. So a single odd line doesn't cause a change. */
const FOOD_COST = 9
const STEP_COST_BELOW_GAP = -3

/** Sorts the lines into foods and steps, so that as few of them as possible look out of place. */
function findKinds(lines: readonly Line[]): Kind[] {
  const changes: Record<Kind, boolean>[] = []
  let total = { food: 0, step: 0 }
  for (const [at, { hasAmount, isApart, ...line }] of lines.entries()) {
    // "Make the crust" right above a step says nothing about the lines before it.
    const next = lines[at + 1]
    const isStepName = isApart && !hasAmount && next?.isApart === false && next.score < 0
    const score = isStepName ? Math.min(line.score, 0) : line.score
    const food = total.step - FOOD_COST
    const step = total.food - (isApart ? STEP_COST_BELOW_GAP : 0)
    changes.push({ food: food > total.food, step: step > total.step })
    total = { food: Math.max(food, total.food) + score, step: Math.max(step, total.step) - score }
  }
  const kinds: Kind[] = []
  let kind: Kind = total.food > total.step ? 'food' : 'step'
  // Only the last line tells which kinds fit best, so go back from there.
  for (const change of changes.toReversed()) {
    kinds.push(kind)
    if (change[kind]) kind = kind === 'food' ? 'step' : 'food'
  }
  return kinds.reverse()
}
