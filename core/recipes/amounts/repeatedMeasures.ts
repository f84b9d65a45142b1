import { type AmountRead, amountFrom } from './amountFrom'
import { amountUnits } from './amountUnits'
import { isEquivalentMeasure } from './isEquivalentMeasure'
import { type PartAt, partAt } from './partAt'
import { splitLeadingWord } from './splitLeadingWord'
import { isMeasure } from './unitAt'

/** Separates measures of the same amount: "250 g/9 oz", "1-2 kg/2 lb 4 oz-4 lb 8 oz". */
const SLASH = /^\s*[/=|–-]\s*/
/** Separates measures in brackets: "(1 stick; 113 g)". */
const IN_BRACKETS = /^\s*(?:[/=|;,]|or\s)?\s*/
/** Separates an amount from a measure that may repeat it: "12 ounces 340g", "1 cup – 240 ml". */
const BEFORE_POSSIBLE_REPEAT = /^\s*(?:[/=|]|[-–—,]\s)?\s*/
const PLUS = /\s*(?:[+&]|\b(?:plus|and)\s)/i
const MAX_MEASURE_LENGTH = 60
/** No recipe repeats an amount more often. Without a limit, a malicious page could keep the parser busy for minutes. */
const MAX_MEASURES = 5

export type MeasureInText = AmountRead['amount']
type Measures = { measures: MeasureInText[]; rest: string }

/** Reads the measures between an amount and its food: "/9oz", "(1 stick / 113 g)". */
export function readMeasuresAfterAmount(text: string): Measures {
  const slashed = measuresIn(text, SLASH)
  const [whole = '', inside = ''] = /^\s*\(([^()]{1,60})\)/.exec(slashed.rest) ?? []
  const measures = readMeasuresInBrackets(inside)
  if (measures.length === 0) return slashed
  return { measures: [...slashed.measures, ...measures], rest: slashed.rest.slice(whole.length) }
}

/** Empty if the brackets contain anything but measures. */
export function readMeasuresInBrackets(inside: string): MeasureInText[] {
  const { measures, rest } = measuresIn(inside, IN_BRACKETS)
  return rest.trim() === '' ? measures : []
}

export function skipRepeatedMeasures({ part, rest }: PartAt): PartAt {
  return {
    part,
    rest: measuresIn(rest, BEFORE_POSSIBLE_REPEAT, (one) => isEquivalentMeasure(part, one)).rest,
  }
}

/** Keeps the measures that don't repeat the amount or each other. */
export function findAdditionalMeasures(
  measures: readonly MeasureInText[],
  amount: MeasureInText,
): MeasureInText[] {
  const parts = amount.expression?.kind === 'sum' ? amount.expression.parts : []
  const amounts = [amount, ...parts]
  return measures.filter(
    (one, index) =>
      !amounts.some((other) => isEquivalentMeasure(other, one)) &&
      !measures.some(
        // "(1 stick / 113 g)" keeps only the weight, as not everybody knows what a stick weighs.
        (other, at) =>
          isEquivalentMeasure(other, one) && (at < index || !isEquivalentMeasure(one, other)),
      ),
  )
}

/** Reads the measures at the start of a text, each preceded by this separator. */
function measuresIn(
  text: string,
  separator: RegExp,
  isWanted = (_: MeasureInText) => true,
): Measures {
  const measures: MeasureInText[] = []
  let rest = text
  while (measures.length < MAX_MEASURES) {
    const [before] = separator.exec(rest) ?? []
    const next = before === undefined ? null : measureAt(rest.slice(before.length))
    if (!next || !isWanted(next.amount)) break
    measures.push(next.amount)
    rest = next.rest
  }
  return { measures, rest }
}

/** "9oz", "about 1 lb 2 oz", "1.2 to 1.4 liters" */
function measureAt(text: string): AmountRead | null {
  // Stops before "plus" in "500 ml plus 2 tbsp", where another amount begins.
  const [near = ''] = text.slice(0, MAX_MEASURE_LENGTH).split(PLUS, 1)
  const first = partAt(splitLeadingWord(near).rest)
  const read = first && amountFrom(first)
  const units = read ? amountUnits(read.amount) : []
  if (!read || units.length === 0 || !units.every(isMeasure)) return null
  const length = near.length - read.rest.length
  return {
    amount: { ...read.amount, text: near.slice(0, length).trim() },
    rest: text.slice(length),
  }
}
