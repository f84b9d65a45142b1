import { escapePattern } from '../../values/escapePattern'
import type { Amount } from '../records/recordContents'
import { kitchenNumber } from './kitchenNumbers'
import { withoutPluralEnding } from './plainWords'
import { unitAt } from './readAmount'
import { amountsSaid, type SaidAmount } from './scaledWords'
import { numbersInWords, WRITTEN_NUMBER } from './writtenNumbers'

const NONE: Amount = {
  value: null,
  upperValue: null,
  unit: null,
  text: '',
  volumeConvention: null,
}

/** "Fill each with 1 tbsp", but not "beating after each, add ½ cup" */
const EACH_BEFORE = /(?<!\b(?:after|between)\s+)\b(?:each|every|per)\b/i
/** "1 tbsp of filling on each round", but not "½ tsp each of salt and pepper" */
const EACH_AFTER = /\b(?:for|in|into|on|onto|of|to|over|around)\s+(?:each|every)\b|\bper\b/i
/** "900g/2lb loaf tin", "(6½ litres) slow cooker", "80 g pieces", "10 lb pressure" */
const OF_SIZE =
  /^\)?[\s/]*(?:(?!(?:to|in|into|on|of|the|an?|and|for|from|with)\b)[\p{L}\d½]+[\s/-]+){0,3}(?:tin|\p{L}*pan|dish|basin|jar|bowl|pot|cooker|mou?ld|ramekin|skillet|jug|container|measure|scoop|measuring\s+cup|pressure)s?\b(?!\s+(?:juices|drippings))|^\s+(?:pieces|portions|balls|chunks)\b/iu
/** "Balls of roughly 60 g", "drop by 2 tablespoons" */
const BEFORE_SIZE =
  /\b(?:(?:balls|pieces|portions|patties|rounds)\s+of(?:\s+(?:about|roughly|around))?|drop(?:ped)?\s+by)\s*$/i
const TOOLS = /\b(?:baking|cookie)\s+sheets?\b/i
/** "¼ of the butter", "½ the eggs" */
const SHARE = /^(?:[½¼¾⅓⅔]|\d\/\d)\s+(?:of|the)\b/
const NUMBER = String.raw`(?<![\p{L}\p{N}.,/-])(?!0)(?:${WRITTEN_NUMBER})`
/** "Into 12 small balls" */
const PORTIONS = new RegExp(
  String.raw`(?<=\b(?:into|form|shape|makes?|the)\s+(?:about\s+)?)${NUMBER}(?=\s+(?:[a-z-]+\s+)?(?:balls|meatballs|patties|burgers|portions|pieces|rolls|buns|loaves|cookies|dumplings|rounds|parts|squares|bars|chips)\b)`,
  'giu',
)

/**
 * How much a step's own words take, and into how many portions they part it, in their order. What is as
 * large for more people isn't among them. `foods` are the names of the ingredients.
 */
export function stepAmounts(text: string, foods: readonly string[]): SaidAmount[] {
  const kept: SaidAmount[] = []
  const all = [...foodsIn(text), ...countsOf(text, PORTIONS), ...countsOf(text, countOf(foods))]
  for (const said of all) {
    const { start, end } = said
    const isRepeated =
      EACH_BEFORE.test(startOfSentence(text, start)) || EACH_AFTER.test(restOfSentence(text, end))
    const isKnown = kept.some((other) => other.start < end && start < other.end)
    if (!isRepeated && !isKnown && !SHARE.test(text.slice(start))) kept.push(said)
  }
  return kept.sort((a, b) => a.start - b.start)
}

function foodsIn(text: string): SaidAmount[] {
  return amountsSaid(text, NONE).filter(({ start, end }) => {
    const words = text.slice(start, end)
    const isFood = /\p{L}/u.test(words) || /^\s*\(\d/.test(text.slice(end))
    const isSize =
      BEFORE_SIZE.test(startOfSentence(text, start)) || OF_SIZE.test(restOfSentence(text, end))
    return isFood && !isSize && !TOOLS.test(words)
  })
}

/** Of an ingredient. What is longer is a text, and would take minutes to look through. */
const LONGEST_NAME = 200

/** "3 Eier" and "1 medium tomato", where the recipe has such an ingredient. */
function countOf(foods: readonly string[]): RegExp | null {
  const nouns = foods.flatMap((food) => {
    const [name = ''] = food.slice(0, LONGEST_NAME).split(/\s*[,(]/, 1)
    const [noun = ''] = /[\p{L}\p{M}]+$/u.exec(name) ?? []
    return noun ? [name, noun].map((words) => escapePattern(withoutPluralEnding(words))) : []
  })
  const food = String.raw`(?!\s+(?:min|h|std|stunde|sek|sec|day|tag))\s+(?:[\p{L}-]+\s+)?(?:${nouns.join('|')})(?:e?s)?(?![\p{L}\p{M}])`
  return nouns.length > 0 ? new RegExp(`${NUMBER}(?=${food})`, 'giu') : null
}

function countsOf(text: string, pattern: RegExp | null): SaidAmount[] {
  if (!pattern) return []
  return Array.from(text.matchAll(pattern), ({ 0: words, index: start }): SaidAmount => {
    const [count = 1] = numbersInWords(words)
    const scaled = (scale: number) => kitchenNumber(count * scale, null, 'en-US')
    return { kind: 'amount', start, end: start + words.length, scaled }
  }).filter(({ end }) => unitAt(text.slice(end)) === null)
}

function startOfSentence(text: string, end: number): string {
  return (
    text
      .slice(0, end)
      .split(/[.!?]\s/)
      .at(-1) ?? ''
  )
}

function restOfSentence(text: string, start: number): string {
  return text.slice(start).split(/[.!?]\s/, 1)[0] ?? ''
}
