import { isCountedFood } from '@fendles/core/recipes/amounts/countedUnits'
import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { findAmount, readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { isAboutDish } from './dishFacts'
import type { FoundIngredient } from './foundRecipe'
import { beginsWithInstruction, countKitchenVerbs, isSoldAsFood } from './kitchenWords'
import { PEOPLE, TIME_UNIT } from './recipeWords'
import { sectionOf } from './sectionOf'
import { isTyped, type TextLine } from './textLines'

/** The rest of "4.9 from 247 ratings" and "4.6 (47 reviews)" */
const RATING = String.raw`[\d.,]*\s(?:from\s|\()\d+\s(?:rating|review|vote)`
const AMOUNT = new RegExp(
  String.raw`^[^\p{L}\d]*[\d\p{No}]+(?![\d\p{No}]|[.)]\s|:\d\d|[./]\d+[./]\d|[a-w]\d|[\d\p{No}\s/–-]{0,12}(?:${TIME_UNIT}|serving|${PEOPLE}|k?cal(?:s|or\p{L}*)?(?!\p{L}))|(?<=\d{3})\s?(?:[°º]|degrees|[CF](?!\p{L}))|${RATING})`,
  'iu',
)

/** '8" sq tin lined', "13x9 pan, buttered", but not "2 x 400 g tins" */
const TIN =
  /^\d{1,2}(?:\s?[x×]\s?\d{1,2})?\s?(?:["”″]|in(?:ch)?(?!\p{L})|cm(?!\p{L})|(?<=[x×]\s?\d+)(?=\s\p{L}))\s?(?:\p{L}+\s){0,2}(?:tins?|pans?|dish|tray)(?!\p{L})/iu

/** "Curd - 2 cups", "sugar 45 g" */
const AMOUNT_AFTER_FOOD =
  /^\p{L}[^.!?\d]{1,40}\s(?:[-–—]\s*[\d\p{No}]|[\d\p{No}][\d.,/]*\s?(?:k?g|[md]?l|oz|lbs?|cups?|tbsp|tsp)(?:\s\([^()]*\))?$)/u

/** "Topping: 1 stick butter" */
const LABEL = /^(\p{L}[\p{L} ]{1,30}:)\s+(?=\S)/u
/** "2 at a time, fry them." */
const NO_FOOD = /^(?:at|by|for|from|in|into|of|on|or|to|with)\b/i

/** Not the end of "1 pork roast, about 2 lbs." */
const FULL_STOP = /(?<!\d\s?(?:lbs?|oz))[.!]$/i

export const MAX_INGREDIENT_LENGTH = 160
/** A page's text can list several amounts in a sentence. */
const MIN_FOODS_IN_SENTENCE = 3

/** True for "mince 500g", which only looks like an instruction. */
export const beginsWithFood = (text: string) =>
  AMOUNT_AFTER_FOOD.test(text) && isSoldAsFood(text.split(' ', 1)[0] ?? '')

/** True for "200 g flour", but not for "2 eggs". */
export const isMeasured = (line: FoundIngredient) =>
  readIngredient(line, 'metric').amount.unit !== null

export const hasAmounts = (lines: readonly FoundIngredient[]) =>
  lines.some(({ text }) => readAmount(text) !== null)

/** True for "2 eggs" and "sugar 45 g", but not for the step "1 Heat the oven to 180 °C." */
export function isAmount(line: TextLine): boolean {
  const { text } = line
  if (text.length > MAX_INGREDIENT_LENGTH || TIN.test(text)) return false
  const hasAmount =
    AMOUNT.test(text) ||
    AMOUNT_AFTER_FOOD.test(text) ||
    (isTyped(line) && !beginsWithInstruction(text) && findAmount(text)?.amount.unit != null)
  const food = isTyped(line) ? text.slice(0, startOfRemark(text)) : text
  return hasAmount && !(FULL_STOP.test(text) && countKitchenVerbs(food.replace(/\(.*\)/g, '')) > 0)
}

/** Finds where somebody typed what to do with a food next to it: "1 can corn—drain well.", "2 potatoes. Peel them." */
function startOfRemark(text: string): number {
  const starts = text.matchAll(/(?:\s*[–—-]+|[.,])\s*/gu)
  const remark = starts.find(({ 0: mark, index }) => {
    const more = text.slice(index + mark.length)
    return beginsWithInstruction(more) || /^(?:\p{L}+ly )?\p{L}+ed(?!\p{L})/u.test(more)
  })
  const isFood = remark && !NO_FOOD.test(readAmount(text.slice(0, remark.index))?.rest ?? 'of')
  return isFood ? remark.index : text.length
}

/** True for "2 tsp salt" and "2 onions", but not for the "1 red" of "2 onions, 1 red". */
function isClearAmount(text: string): boolean {
  const read = readAmount(text)
  return (
    read !== null && (read.amount.unit !== null || read.rest.split(/[\s,]/).some(isCountedFood))
  )
}

/** Splits "1 cup butter, softened, 2 eggs, salt" into its ingredients. */
export function splitIngredients(list: string): string[] {
  return list.split(
    /[,;]\s+(?![^()]{0,160}\)|(?:at|for|cut|plus|or)\s|(?:\p{L}+ly )?\p{L}{3,}ed(?:[,;]|$|\s(?:and|or)\s))/iu,
  )
}

/** Splits a line such as "1 cup flour, 1 egg, 200 ml milk". */
export function splitFoods<Line extends TextLine>(line: Line): Line[] {
  const isFood = (text: string) =>
    isAmount({ ...line, text }) && (!isTyped(line) || isClearAmount(text))
  const foods = splitIngredients(line.text)
  const amounts = foods.filter(isFood).length
  // Between so many amounts, "salt" is a food of its own, and not about the one before.
  const isLongList =
    isTyped(line) &&
    isFood(foods[0] ?? '') &&
    (amounts >= MIN_FOODS_IN_SENTENCE ||
      (amounts > 1 && foods.every((text) => isFood(text) || isSoldAsFood(text)))) &&
    !(/[.!]$/.test(line.text) && countKitchenVerbs(line.text) > 0)
  const items = isLongList
    ? foods
    : line.text.split(/(?:[,;]\s+|\s*\t\s*)(?=[\d\p{No}])(?![^()]{0,160}\))/u)
  const isShortList =
    items.length >= (isTyped(line) ? 2 : MIN_FOODS_IN_SENTENCE) && items.every(isFood)
  return isLongList || isShortList ? items.map((text) => ({ ...line, text, isItem: true })) : [line]
}

/**
 * Gives each food that somebody typed a line of its own, also the first one in "Topping: 1 stick butter" and the last one
 * in "2 tsp. salt. Mix it all."
 */
export function splitTypedFoods(lines: readonly TextLine[]): TextLine[] {
  const method = lines.findIndex((line) => sectionOf(line) === 'steps')
  return lines.flatMap((line, index) => {
    const [label, name = ''] = LABEL.exec(line.text) ?? []
    const food = { ...line, text: line.text.slice(label?.length ?? 0) }
    const foods = splitFoods(food)
    // "Filling: 2 eggs, 200 ml cream" below "Method" is a step.
    const isAboveMethod = method === -1 || index < method
    const isList = foods.length >= MIN_FOODS_IN_SENTENCE && !line.isItem && isAboveMethod
    if (!isList && !isAmount(food)) return [line]
    const next = lines[index + 1] ?? null
    const isAboveAmount = next !== null && isAmount(next)
    const isFood = /^\p{L}/u.test(readAmount(food.text)?.rest ?? '')
    // "Sugar: 2 tbsp" above "Milk: 1 cup" isn't the name of a part.
    const isPart =
      isList || (isFood && isAboveAmount && !LABEL.test(next.text) && !isAboutDish(line.text))
    if (label) return isPart && !line.isItem ? [{ ...line, text: name }, ...foods] : [line]
    const end = startOfRemark(line.text)
    const isStep = next !== null && !isAboveAmount && line.text[end] === '.'
    return isStep
      ? [
          ...splitFoods({ ...line, text: line.text.slice(0, end) }),
          { ...line, text: line.text.slice(end + 1).trim() },
        ]
      : foods
  })
}
