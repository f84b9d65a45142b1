import type { Amount, QuantityPart } from '../records/recordContents'
import { convertRecipeQuantity } from './convertRecipeQuantity'
import { type PartAt, partAt } from './partAt'
import { isSameUnit, measureKind } from './recipeUnits'
import { europeanNotationFactor, TO_SIGNS, TO_WORDS, WRITTEN_NUMBER } from './writtenNumbers'

export type AmountRead = { amount: Omit<Amount, 'volumeConvention'>; rest: string }

const TO = new RegExp(`^\\s*(?:(?:-\\s*)?(?:${TO_WORDS})\\s|${TO_SIGNS})\\s*`, 'i')
const OR = /^\s*o(?:r|der|u)?\s/i
/** "1 cup plus 2 tbsp", "1 lb 5 oz" and "1 pound, 5 ounces". */
const PLUS_NUMBER = new RegExp(
  `^\\s*((?:,\\s*)?(?:\\+|&|(?:plus|and)\\b)\\s*|,\\s)?(${WRITTEN_NUMBER})`,
  'i',
)
/** Only these pairs of units form one amount without a word such as "plus" between them. */
const WITH_SMALLER = new Set(['lb oz', 'kg g', 'l ml', 'cup tbsp', 'tbsp tsp'])

/** Reads the whole amount that begins with this part: "2 to 3 cups", "1 lb 5 oz". */
export function amountFrom(first: PartAt): AmountRead {
  return rangeFrom(first) ?? sumFrom(first)
}

/** "2 to 3 cups", "1 kg to 1.5 kg" and "800 g–1 kg" */
function rangeFrom({ part, rest }: PartAt): AmountRead | null {
  const [to] = TO.exec(rest) ?? []
  const upper = to === undefined ? null : partAt(rest.slice(to.length))
  // "1 cup or 2 carrots" isn't a range.
  if (!to || !upper || (part.unit && !upper.part.unit)) return null
  const { unit, unitText } = part.unit ? part : upper.part
  // In "1.000–1.500 g", the dots separate thousands.
  const value = part.unit
    ? part.value
    : part.value * europeanNotationFactor(part.numberText, unit ?? '')
  const isSame = !part.unit || isSameUnit(part.unit, upper.part.unit)
  // "2 cups or 500 ml" isn't a range.
  if (!isSame && OR.test(to)) return null
  const upperValue = isSame ? upper.part.value : valueIn(unit, upper.part)
  if (!upperValue || upperValue <= value) return null
  const end = isSame ? upper.part.numberText : upperValue
  const text = [`${part.numberText}–${end}`, unitText].filter(Boolean).join(' ')
  return { amount: { value, upperValue, unit, text }, rest: upper.rest }
}

function valueIn(to: string | null, { value: amount, unit }: QuantityPart): number | null {
  if (!unit || !to) return null
  const result = convertRecipeQuantity({ amount, unit, to, volumeConvention: 'us' })
  return result && Number(result.toPrecision(4))
}

function sumFrom({ part, rest: after }: PartAt): AmountRead {
  const parts = [part]
  let rest = after
  for (let more = PLUS_NUMBER.exec(rest); more && part.unit; more = PLUS_NUMBER.exec(rest)) {
    const [all, joint = '', number = ''] = more
    const next = partAt(rest.slice(all.length - number.length))
    // "2 cups 1/2-inch cubes" is only 2 cups.
    if (!next?.part.unit || measureKind(next.part.unit) === 'length') break
    // "60 g ¼ cup sugar" gives the same amount twice.
    if (/^,?$/.test(joint.trim()) && !WITH_SMALLER.has(`${parts.at(-1)?.unit} ${next.part.unit}`))
      break
    parts.push(next.part)
    rest = next.rest
  }
  const text = parts.map((one) => one.text).join(' + ')
  const { value, unit } = part
  if (parts.length === 1) return { amount: { value, upperValue: null, unit, text }, rest }
  const sum = { value: null, upperValue: null, unit: null, text }
  return { amount: { ...sum, expression: { kind: 'sum', parts } }, rest }
}
