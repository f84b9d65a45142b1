import { collapseWhitespace } from '../../ids/textFolding'
import type { Amount } from '../records/recordContents'
import { convertRecipeQuantity } from './convertRecipeQuantity'
import { recipeUnitWord } from './countWords'
import { recipeUnitName } from './recipeUnits'
import { WRITTEN_NUMBER } from './writtenNumbers'

const WORDS_OF_SIZE = [
  'a|an|about|around|approx(?:imately)?|roughly|circa|ca|etwa|environ|nearly|almost|just|over|under|up to',
  'at least|at most|more than|less than|generous|good|heaped|heaping|rounded|level|scant|full',
  'large|medium|small|big',
].join('|')

/** Words such as "about" before the number of an amount. The first group contains them. */
const LEADING_WORDS = new RegExp(
  String.raw`^\s*((?:(?:(?:${WORDS_OF_SIZE})\b\.?|[~≈])\s*)+)(?=(?:${WRITTEN_NUMBER}))`,
  'i',
)

const NUMBERS = new RegExp(
  String.raw`^\s*(?:${WRITTEN_NUMBER})(?<second>\s*(?:[-–—]|to)\s*(?:${WRITTEN_NUMBER}))?`,
  'i',
)

/** The words of an amount. Returns an empty string for "null" and "undefined", which some faulty pages print. */
export function recipeAmountWords(text: string): string {
  return /^(?:null|undefined)$/i.test(text.trim()) ? '' : text
}

/** The words before an amount's number, such as "about". */
export function leadingWords(text: string): string {
  return collapseWhitespace(LEADING_WORDS.exec(text)?.[1] ?? '')
}

/** Whether the words of an amount contain more than its number, range and unit. */
export function hasUnsupportedAmountText(amount: Amount): boolean {
  const text = amount.text.replace(LEADING_WORDS, '')
  // An amount that somebody typed may have only a number and a unit, without words.
  if (text.trim() === '') return amount.value === null
  const numbers = NUMBERS.exec(text)
  if (!numbers) return true
  const isRange = numbers.groups?.second !== undefined
  if (isRange !== (amount.upperValue !== null)) return true

  const written = text.slice(numbers[0].length).trim().toLowerCase()
  const unit = amount.unit?.trim().toLowerCase() ?? ''
  if (written === '' || written === unit) return false
  return unit === '' || !meansUnit(written, unit, amount)
}

function meansUnit(written: string, unit: string, { volumeConvention }: Amount): boolean {
  const name = recipeUnitName(written)
  const unitName = recipeUnitName(unit)
  if (name === unitName || recipeUnitWord(name, 1) === recipeUnitWord(unitName, 1)) return true
  // The amount may have been converted to another unit while its words are still the recipe's.
  const converted = convertRecipeQuantity({
    amount: 1,
    unit: written,
    to: unit,
    volumeConvention,
    toVolumeConvention: 'us',
  })
  return converted.status === 'converted'
}
