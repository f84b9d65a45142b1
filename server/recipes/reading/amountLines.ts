import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { findAmount, readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import type { FoundIngredient } from './foundRecipe'
import { beginsWithInstruction, countKitchenVerbs, isSoldAsFood } from './kitchenWords'
import { PEOPLE, TIME_UNIT } from './recipeWords'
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

/** '1" thick, cut out', '⅓" diced', but not '1" ginger' */
const SIZE = /^[\d\p{No}/ .–-]{1,9}(?:["”″]|in(?:ch(?:es)?)?|cm) ?(?:thick|\p{L}{2,}ed)(?!\p{L})/iu

/** "Curd - 2 cups", "sugar 45 g" */
const AMOUNT_AFTER_FOOD =
  /^\p{L}[^.!?\d]{1,40}\s(?:[-–—]\s*[\d\p{No}]|[\d\p{No}][\d.,/]*\s?(?:k?g|[md]?l|oz|lbs?|cups?|tbsp|tsp)(?:\s\([^()]*\))?$)/u

/** "2 at a time, fry them." */
const NO_FOOD = /^(?:at|by|for|from|in|into|of|on|or|to|with)\b/i

/** Not the end of "1 pork roast, about 2 lbs." */
const FULL_STOP = /(?<!\d\s?(?:lbs?|oz))[.!]$/i

export const MAX_INGREDIENT_LENGTH = 160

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
  if (text.length > MAX_INGREDIENT_LENGTH || TIN.test(text) || SIZE.test(text)) return false
  const hasAmount =
    AMOUNT.test(text) ||
    AMOUNT_AFTER_FOOD.test(text) ||
    (isTyped(line) && !beginsWithInstruction(text) && findAmount(text)?.amount.unit != null)
  const food = isTyped(line) ? text.slice(0, startOfRemark(text)) : text
  return hasAmount && !(FULL_STOP.test(text) && countKitchenVerbs(food.replace(/\(.*\)/g, '')) > 0)
}

/** Finds where somebody typed what to do with a food next to it: "1 can corn—drain well.", "2 potatoes. Peel them." */
export function startOfRemark(text: string): number {
  const starts = text.matchAll(/(?:\s*[–—-]+|[.,])\s*/gu)
  const remark = starts.find(({ 0: mark, index }) => {
    const more = text.slice(index + mark.length)
    return beginsWithInstruction(more) || /^(?:\p{L}+ly )?\p{L}+ed(?!\p{L})/u.test(more)
  })
  const isFood = remark && !NO_FOOD.test(readAmount(text.slice(0, remark.index))?.rest ?? 'of')
  return isFood ? remark.index : text.length
}
