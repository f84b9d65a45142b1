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

/** True for "2 cups or more" and "2 cups, packed". False for "2 cups" and "about 2 cups". */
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

/** "volume" for "cups" and "ml": an amount converted to ml may still have the text "2 cups". */
const kindOf = (unit: string) => measureKind(unit) ?? pluralizeUnit(unit.toLowerCase(), 1)
