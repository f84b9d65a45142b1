import { type AmountRead, amountFrom } from './amountFrom'
import { amountUnits } from './amountUnits'
import { leadingWord } from './leadingWord'
import { measureAsMuch } from './measureAsMuch'
import { type PartAt, partAt } from './partAt'
import { isMeasure } from './unitAt'

/** Between measures that say the same, as in "250 g/9 oz" and "(1 stick; 113 g)". */
const SLASH = /^\s*[/=|]\s*/
const IN_BRACKETS = /^\s*(?:[/=|;,]|or\s)?\s*/
/** "12 ounces 340g squash" is no sum, and "1 cup – 240 ml" no range. */
const PERHAPS_AGAIN = /^\s*(?:[/=|]|[-–—,]\s)?\s*/
/** Behind these another amount begins. */
const PLUS = /\s*(?:[+&]|\b(?:plus|and)\s)/i
const MAX_MEASURE_LENGTH = 60
/** No recipe says an amount more often. A page that does would keep us busy for minutes. */
const MAX_MEASURES = 5

export type Measure = AmountRead['amount']
type Measures = { measures: Measure[]; rest: string }

/** The measures that stand between an amount and its food: "/9oz", "(1 stick / 113 g)". */
export function measuresBehind(text: string): Measures {
  const slashed = measuresIn(text, SLASH)
  const [whole = '', inside = ''] = /^\s*\(([^()]{1,60})\)/.exec(slashed.rest) ?? []
  const measures = allMeasures(inside)
  if (measures.length === 0) return slashed
  return { measures: [...slashed.measures, ...measures], rest: slashed.rest.slice(whole.length) }
}

/** Of what stands in brackets. None if it says anything else. */
export function allMeasures(inside: string): Measure[] {
  const { measures, rest } = measuresIn(inside, IN_BRACKETS)
  return rest.trim() === '' ? measures : []
}

/** The part without what says it again right behind it. */
export function withoutSame({ part, rest }: PartAt): PartAt {
  return { part, rest: measuresIn(rest, PERHAPS_AGAIN, (one) => measureAsMuch(part, one)).rest }
}

/** Those of the measures that say more than the amount, each once. */
export function sayingMore(measures: readonly Measure[], amount: Measure): Measure[] {
  const parts = amount.expression?.kind === 'sum' ? amount.expression.parts : []
  const said = [amount, ...parts]
  return measures.filter(
    (one, index) =>
      !said.some((other) => measureAsMuch(other, one)) &&
      !measures.some(
        // Of "(1 stick / 113 g)" the weight is enough.
        (other, at) => measureAsMuch(other, one) && (at < index || !measureAsMuch(one, other)),
      ),
  )
}

/** The measures that a text begins with, each behind such a sign. */
function measuresIn(text: string, sign: RegExp, isWanted = (_: Measure) => true): Measures {
  const measures: Measure[] = []
  let rest = text
  while (measures.length < MAX_MEASURES) {
    const [before] = sign.exec(rest) ?? []
    const next = before === undefined ? null : measureAt(rest.slice(before.length))
    if (!next || !isWanted(next.amount)) break
    measures.push(next.amount)
    rest = next.rest
  }
  return { measures, rest }
}

/** "9oz", "about 1 lb 2 oz", "1.2 to 1.4 liters" */
function measureAt(text: string): AmountRead | null {
  // "500 ml plus 2 tbsp" goes on with another amount.
  const [near = ''] = text.slice(0, MAX_MEASURE_LENGTH).split(PLUS, 1)
  const first = partAt(leadingWord(near).rest)
  const read = first && amountFrom(first)
  const units = read ? amountUnits(read.amount) : []
  if (!read || units.length === 0 || !units.every(isMeasure)) return null
  const length = near.length - read.rest.length
  return {
    amount: { ...read.amount, text: near.slice(0, length).trim() },
    rest: text.slice(length),
  }
}
