import { escapePattern } from '../../values/escapePattern'
import type { QuantityExpression, QuantityPart } from '../records/recordContents'
import { pluralizeUnit } from './countedUnits'
import { kitchenPounds } from './kitchenNumbers'
import { isSameUnit, MEASURE_UNITS, recipeUnitName } from './recipeUnits'
import { writeRecipeMeasure } from './writeRecipeMeasure'
import { WRITTEN_NUMBER } from './writtenNumbers'

type Options = {
  converted?: boolean
  /** Rounds to what a cook can measure. */
  kitchen?: boolean
  /** Writes a fraction only if it is almost the same number: "⅓" for 0.333. */
  exactFractions?: boolean
  estimated?: boolean
}

type Context = Options & { locale: string }

const UNIT_WORDS = [
  String.raw`(?:degrees?|[°º])(?:\s*(?:fahrenheit|celsius|[cf]))?`,
  String.raw`fl(?:uid)?\.?\s*(?:oz|ounces?)`,
  ...[...MEASURE_UNITS]
    .flatMap(([name, { aliases }]) => [name, ...aliases])
    .sort((a, b) => b.length - a.length)
    .map(escapePattern),
]

/** Formats a quantity, such as "1–2 cups". Keeps other words in it, such as "about". */
export function formatRecipeExpression(
  expression: QuantityExpression,
  locale: string,
  options: Options = {},
): string {
  if (expression.kind === 'unknown') return expression.text
  const qualifiersAt = (position: 'before' | 'after') =>
    (expression.qualifiers ?? [])
      .filter((qualifier) => qualifier.position === position)
      .map(({ text }) => text)
  const body = writeBody(expression, { ...options, locale })
  return joinWords([
    ...qualifiersAt('before'),
    options.estimated ? `≈ ${body}` : body,
    ...qualifiersAt('after'),
  ])
}

function writeBody(
  expression: Exclude<QuantityExpression, { kind: 'unknown' }>,
  context: Context,
): string {
  switch (expression.kind) {
    case 'measure':
      return writePart(expression.part, context)
    case 'range': {
      const { lower, upper } = expression
      const unitWord = !upper || !sharesUnitWord(lower, upper, context)
      const end = upper ? writePart(upper, context) : '?'
      // After rounding, both ends can be the same.
      if (writePart(lower, context) === end) return end
      return `${writePart(lower, context, { unitWord })}–${end}`
    }
    case 'sum': {
      const parts = expression.parts.map((part) => writePart(part, context))
      return [...parts, ...(expression.extra ? [expression.extra] : [])].join(' + ')
    }
    case 'package': {
      const { count, size, packageName } = expression
      // Only converted sizes are rounded: a can of 14½ oz isn't a can of 15 oz.
      const isRounded = context.kitchen && context.converted
      const sizeContext = { ...context, kitchen: isRounded, exactFractions: true }
      const packages = pluralizeUnit(packageName, count.value)
      return joinWords([writePart(count, context), '×', writePart(size, sizeContext), packages])
    }
  }
}

/** Whether a range names its unit only once: "1–1½ lb", but "1 lb 5 oz–2 lb". */
function sharesUnitWord(lower: QuantityPart, upper: QuantityPart, context: Context): boolean {
  if (!isSameUnit(lower.unit, upper.unit)) return false
  if (!context.kitchen || recipeUnitName(lower.unit ?? '') !== 'lb') return true
  return [lower, upper].every(({ value }) => kitchenPounds(value, context.locale).number !== null)
}

/** Replaces the number and unit in a part's original words with the new measure. */
function writePart(part: QuantityPart, context: Context, { unitWord = true } = {}): string {
  const { value, unit, text } = part
  const measure = writeRecipeMeasure({ value, upperValue: null, unit }, context.locale, {
    kitchen: context.kitchen,
    digits: context.converted ? 3 : undefined,
    exactFractions: context.exactFractions,
    unitWord,
  })

  const number = part.numberText ?? new RegExp(WRITTEN_NUMBER).exec(text)?.[0]
  if (!number) return text.trim() === '' || text === measure ? measure : `${measure} (${text})`
  const start = text.indexOf(number)
  if (start < 0) return measure
  const withoutUnit = (words: string) => words.replace(unitPattern(part), '').trim()
  const after = text.slice(start + number.length)
  return joinWords([withoutUnit(text.slice(0, start)), measure, withoutUnit(after)])
}

function unitPattern({ unit, unitText }: QuantityPart): RegExp {
  const forms = unit
    ? [`${escapePattern(pluralizeUnit(unit, 2))}(?:e?s)?`, escapePattern(unit)]
    : []
  const words = unitText ? [escapePattern(unitText)] : [...forms, ...UNIT_WORDS]
  return new RegExp(String.raw`(?<![\p{L}\p{N}])(?:${words.join('|')})(?![\p{L}\p{N}])\.?`, 'iu')
}

function joinWords(words: readonly string[]): string {
  return words.filter((word) => word !== '').join(' ')
}
