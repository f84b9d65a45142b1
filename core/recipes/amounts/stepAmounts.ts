import type { Amount } from '../records/recordContents'
import { kitchenNumber } from './kitchenNumbers'
import { amountsSaid, type SaidAmount } from './scaledWords'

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
/** "900g/2lb loaf tin", "(6½ litres) slow cooker" */
const OF_TOOL =
  /^\)?[\s/]*(?:(?!(?:to|in|into|on|of|the|an?|and|for|from|with)\b)[\p{L}\d½]+[\s/-]+){0,3}(?:tin|pan|dish|jar|bowl|pot|cooker|mou?ld|ramekin|skillet|jug|container|measure|scoop)s?\b(?!\s+(?:juices|drippings))/iu
/** "¼ of the butter", "½ the eggs" */
const SHARE = /^(?:[½¼¾⅓⅔]|\d\/\d)\s+(?:of|the)\b/
const PORTIONS =
  /(?<=\binto\s+(?:about\s+)?)\d+(?=\s+(?:[a-z-]+\s+)?(?:balls|meatballs|patties|burgers|portions|pieces|rolls|buns|loaves|cookies|dumplings|rounds|parts|squares|bars|chips)\b)/gi

/**
 * How much a step's own words take, and into how many portions they part it, in their order. What is as
 * large for more people isn't among them.
 */
export function stepAmounts(text: string): SaidAmount[] {
  const taken = amountsSaid(text, NONE).filter(({ start, end }) => {
    const words = text.slice(start, end)
    const after = restOfSentence(text, end)
    const isFood = /\p{L}/u.test(words) || /^\s*\(\d/.test(after)
    return isFood && !EACH_AFTER.test(after) && !OF_TOOL.test(after) && !SHARE.test(words)
  })
  const portions = Array.from(text.matchAll(PORTIONS), ({ 0: count, index: start }): SaidAmount => {
    const scaled = (scale: number) => kitchenNumber(Number(count) * scale, null, 'en-US')
    return { kind: 'amount', start, end: start + count.length, scaled }
  })
  return [...taken, ...portions]
    .filter(({ start }) => !EACH_BEFORE.test(startOfSentence(text, start)))
    .sort((a, b) => a.start - b.start)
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
