import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import type { FoundIngredient } from './foundRecipe'
import { isInstruction } from './kitchenWords'
import type { TextLine } from './textLines'

/**
 * A line longer than this isn't joined with the next one: `limitRecipe` cuts it anyway, and joining thousands of lines
 * is slow.
 */
const MAX_JOINED_LENGTH = 5000
/** Any line below a shorter one is a step of its own. */
const MIN_STEP_LENGTH = 25
/** A line that ends like this, or within parentheses, continues on the next line. */
const CONTINUES =
  /(?:,|\([^()]*|(?<!\p{L})(?:and|or|for|of|the|with|a|to|in|plus|into|then|until))$/iu
/** Only after these words can an amount continue the line above: "400 g flour, plus" */
const CONTINUES_WITH_AMOUNT = /\b(?:and|or|of|plus)$/i
/** A line that begins like this continues the line above. */
const CONTINUED = /^(?:and|or|for|of|with|to|in|into|then|until|till?)\b/

const joined = (line: string, more: string) =>
  line.length > MAX_JOINED_LENGTH ? line : line + more

export function addIngredient(
  all: FoundIngredient[],
  {
    line: { text, isItem, isRest },
    group,
    above,
  }: { line: TextLine; group: string | null; above: string },
) {
  const last = all.at(-1)
  const isBroken =
    !isItem &&
    CONTINUES.test(above) &&
    (CONTINUES_WITH_AMOUNT.test(above) || readAmount(text) === null)
  // "2 eggs", with "at room temperature" in smaller letters below
  const isRemark = isRest && !/^[\d\p{No}]/u.test(text) && readAmount(last?.text ?? '')
  if (last && isBroken) last.text = joined(last.text, ` ${text}`)
  else if (last && isRemark) last.text = joined(last.text, `, ${text}`)
  else all.push({ text, group })
}

export function addText(
  all: string[],
  { text, isItem, isIndented }: TextLine,
  before: TextLine | null,
): void {
  const last = all.at(-1)
  // An instruction is probably a step of its own. So is any line below a short one, or if all steps are in lower case.
  const isOwnStep =
    isInstruction(text) ||
    /^\p{Ll}/u.test(last ?? '') ||
    (before?.text.length ?? 0) < MIN_STEP_LENGTH
  const isBroken =
    before &&
    !/[.!?:;]$/.test(before.text) &&
    /^[\p{Ll}\d(°½¼¾]/u.test(text) &&
    (CONTINUES.test(before.text) || CONTINUED.test(text) || !isOwnStep)
  if (last && !isItem && (isBroken || isIndented || before?.isItem))
    all[all.length - 1] = joined(last, ` ${text}`)
  else all.push(text)
}
