import { foldCase, wordFinder } from '@fendles/core/ids/textFolding'
import { expressionParts } from '@fendles/core/recipes/amounts/quantityExpression'
import { amountAt } from '@fendles/core/recipes/amounts/readAmount'
import { findAmount } from '@fendles/core/recipes/amounts/readIngredient'
import { SPELLED_COUNTS, SPELLED_PART } from '@fendles/core/recipes/amounts/spelledNumbers'
import { GLYPHS } from '@fendles/core/recipes/amounts/writtenNumbers'
import type { Amount } from '@fendles/core/recipes/records/recordContents'
import { once } from '@fendles/core/values/once'

/** Where an amount may begin: "200 g", "½", "a cup", "two eggs" */
const MAY_BE_AMOUNT = new RegExp(
  String.raw`(?<![\p{L}\p{N}.,/⁄])(?:[\d.${GLYPHS}]|(?:an?|eine?|une?|${SPELLED_PART}|${SPELLED_COUNTS})\s)`,
  'giu',
)
/** Limits the time that a table of numbers takes. */
const MAX_AMOUNTS = 1000
const MAX_AMOUNT_LENGTH = 80
/** "Butter, 200 g" has the name before the amount. */
const MAX_LENGTH_BEFORE = 40
/** "An onion" and "1 onion" say no more than "onion". */
const ONE = partKey({ value: 1, unit: null })

/**
 * The returned function removes the amount from an ingredient line that a model wrote, unless the text states the same
 * amount next to a word of the ingredient's name.
 */
export function amountFilter(text: string): (line: string) => string {
  const isInText = wordFinder(text)
  const stated = once(() => amountsIn(text))
  return (line) => {
    const read = isInText(line) ? null : findAmount(line)
    if (!read) return line
    const name = foldCase(read.rest).match(/\p{L}{3,}/gu) ?? []
    const near = stated().filter(({ context }) => name.some((word) => context.includes(word)))
    const isStated = partsOf(read.amount).every(
      (part) => part === ONE || near.some(({ parts }) => parts.includes(part)),
    )
    return isStated ? line : read.rest
  }
}

function amountsIn(text: string): { parts: string[]; context: string }[] {
  const starts = text.matchAll(MAY_BE_AMOUNT).take(MAX_AMOUNTS)
  return [...starts].flatMap(({ index }) => {
    const [after = ''] = text.slice(index, index + MAX_AMOUNT_LENGTH).split('\n', 1)
    const before = text
      .slice(Math.max(0, index - MAX_LENGTH_BEFORE), index)
      .split('\n')
      .at(-1)
    const read = amountAt(after)
    return read ? [{ parts: partsOf(read.amount), context: foldCase(before + after) }] : []
  })
}

function partsOf({ value, upperValue, unit, expression }: Omit<Amount, 'volumeConvention'>) {
  if (expression) return expressionParts(expression).map(partKey)
  const ends = upperValue === null ? [value] : [value, upperValue]
  return ends.map((end) => partKey({ value: end, unit }))
}

function partKey({ value, unit }: { value: number | null; unit: string | null }): string {
  return `${value} ${unit}`
}
