import { collapseWhitespace } from '../../ids/textFolding'
import type { Amount } from '../records/recordContents'
import { amountFrom } from './amountFrom'
import { pluralizeUnit } from './countedUnits'
import { partAt } from './partAt'
import { measureKind } from './recipeUnits'
import { splitLeadingWord } from './splitLeadingWord'

/** Some faulty pages print "null" or "undefined" as an amount. */
export function recipeAmountWords(text: string): string {
  return /^(?:null|undefined)$/i.test(text.trim()) ? '' : text
}

/** "about" in "about 2 cups". */
export function leadingWords(text: string): string {
  return collapseWhitespace(splitLeadingWord(text).word ?? '')
}

/** Whether the words of an amount contain more than its number, range and unit, not counting "about" and the like. */
export function hasUnsupportedAmountText({ text, value, upperValue, unit }: Amount): boolean {
  // Some amounts, such as those changed while cooking, have a `value` but no `text`.
  if (text.trim() === '') return value === null
  // The full stop is added because `partAt` reads "cloves" as a unit only if more text follows.
  const first = partAt(`${splitLeadingWord(text).rest} .`)
  const read = first && amountFrom(first)
  if (
    !read ||
    read.amount.expression ||
    (read.amount.upperValue === null) !== (upperValue === null)
  )
    return true
  const rest = read.rest.replace(/\s*\.$/, '').trim()
  const unitText = [read.amount.unit, rest].filter(Boolean).join(' ')
  return unitText !== '' && kindOf(unitText) !== kindOf(unit ?? '')
}

/**
 * Equal for units of the same kind, such as "cups" and "ml". An amount that was converted to ml may
 * still have the text "2 cups".
 */
const kindOf = (unit: string) => measureKind(unit) ?? pluralizeUnit(unit.toLowerCase(), 1)
