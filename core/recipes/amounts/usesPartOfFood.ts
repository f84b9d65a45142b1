import { escapePattern } from '../../values/escapePattern'
import type { Amount } from '../records/recordContents'
import { europeanNotationFactor, numbersInWords } from './writtenNumbers'

/** "2", "1.500", "2 1/2", but not "180." at the end of a sentence */
const DIGITS = String.raw`(?<![\p{L}\p{N}.,/-])((?:\d{1,2}\s(?=\d/|[½¼¾⅓⅔]))?[\d.,/½¼¾⅓⅔]{1,8}(?<![.,]))`
/** The amount before a food: "2", "2 large", "100 g of" */
const NUMBER = String.raw`${DIGITS}\s?(?:(?!min(?:s?\b|u)|hour|h\b|sec|day)\p{L}{1,12}\.?\s+(?:of\s+)?)?`
const SHARE = 'half|thirds?|quarters?|some|most|part|a little|a bit|rest|remainder'
const PART = String.raw`(?:(?:(?<!\p{L})(?:${SHARE})|${DIGITS}(?:\s?\p{L}{1,12}\.?)?)\s+of\s+the|(?<!\p{L})(?:half\s+the|½\s+the|remaining))\s+(?:[\p{L}\p{N}]{1,20}\s+){0,2}?`

/**
 * Whether a step uses only a part of a food: "half of the butter", "1 cup of the rice", or "2 lemons" if the recipe
 * needs 3.
 */
export function usesPartOfFood(
  text: string,
  { names, all }: { names: readonly string[]; all: Pick<Amount, 'value' | 'unit'> },
): boolean {
  if (names.length === 0) return false
  const food = String.raw`(?:${names.map(escapePattern).join('|')})(?:e?s)?(?!\p{L})`
  if (new RegExp(`${PART}${food}`, 'iu').test(text)) return true
  const [, number = ''] = new RegExp(`${NUMBER}${food}`, 'iu').exec(text) ?? []
  const [used] = numbersInWords(number)
  if (used === undefined || all.value === null) return false
  return used * europeanNotationFactor(number, all.unit ?? '') !== all.value
}
