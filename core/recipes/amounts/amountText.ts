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
  // An amount that somebody typed may have only a number and a unit, without words.
  if (text.trim() === '') return value === null
  // Words such as "cloves" only count as a unit if text follows.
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

/** For comparing units by kind: the amount may have been converted, while its text still has the recipe's unit. */
const kindOf = (unit: string) => measureKind(unit) ?? pluralizeUnit(unit.toLowerCase(), 1)
