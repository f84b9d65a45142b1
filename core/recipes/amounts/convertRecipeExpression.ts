import { isPositive } from '../../values/isPositive'
import type { QuantityExpression, QuantityPart, VolumeConvention } from '../records/recordContents'
import { convertRecipeQuantity } from './convertRecipeQuantity'
import { convertLength, convertTemperature, type Measure } from './otherMeasures'
import { expressionParts, withParts } from './quantityExpression'
import {
  isUnitOf,
  MEASURE_UNITS,
  recipeUnitName,
  STICK_GRAMS,
  type UnitSystem,
} from './recipeUnits'
import { recipeUsMeasure } from './recipeUsMeasure'

type ConversionOptions = {
  system: UnitSystem
  volumeConvention: VolumeConvention | null
  /** Only a stick of butter has a known weight. */
  isButter?: boolean
}

/** Null if a part can't be converted. */
export function convertRecipeExpression(
  expression: QuantityExpression,
  options: ConversionOptions,
): QuantityExpression | null {
  const [first, second] = expressionParts(expression)
  if (!first) return null
  switch (expression.kind) {
    case 'range': {
      const lower = convertPart(first, options)
      const upper = lower && second && convertUpperEnd(second, { ...options, first, lower })
      return withParts(expression, second ? [lower, upper ?? null] : [lower])
    }
    case 'package':
      return withParts(expression, [first, convertSize(expression.size, options)])
    default:
      return withParts(
        expression,
        expressionParts(expression).map((part) => convertPart(part, options)),
      )
  }
}

/** Keeps the part's original text, so that the new measure can be written where the old one was. */
function convertPart(part: QuantityPart, options: ConversionOptions): QuantityPart | null {
  const { value, unit } = part
  if (!unit || isUnitOf(options.system, unit)) return part
  const measure = isPositive(value) ? convertMeasure({ value, unit }, options) : null
  return measure && { ...part, ...measure }
}

/** Cans and bottles are sold in fluid ounces, not in cups. */
function convertSize(size: QuantityPart, options: ConversionOptions): QuantityPart | null {
  const { value: amount, unit } = size
  const isVolume = MEASURE_UNITS.get(recipeUnitName(unit ?? ''))?.kind === 'volume'
  if (!unit || !isVolume || options.system !== 'us' || isUnitOf('us', unit)) {
    return convertPart(size, options)
  }
  const { volumeConvention } = options
  const ounces = convertRecipeQuantity({ amount, unit, to: 'fl oz', volumeConvention })
  if (ounces === null) return null
  // "2 × 5 ml spoons" stays as it is, because nobody has a spoon of 0.17 fl oz.
  return ounces < 1 ? size : { ...size, value: ounces, unit: 'fl oz' }
}

/** Uses the unit of the lower end. Otherwise "2–5 cups" would begin in millilitres and end in litres. */
function convertUpperEnd(
  upper: QuantityPart,
  { first, lower, ...options }: ConversionOptions & { first: QuantityPart; lower: QuantityPart },
): QuantityPart | null {
  const { volumeConvention, system } = options
  if (lower === first || !lower.unit || !upper.unit) return convertPart(upper, options)
  const value = convertRecipeQuantity({
    amount: upper.value,
    unit: upper.unit,
    to: lower.unit,
    volumeConvention,
    toVolumeConvention: system,
  })
  return value === null ? convertPart(upper, options) : { ...upper, value, unit: lower.unit }
}

function convertMeasure(measure: Measure, options: ConversionOptions): Measure | null {
  const { system, volumeConvention, isButter } = options
  const kind = MEASURE_UNITS.get(recipeUnitName(measure.unit))?.kind
  switch (kind) {
    case 'temperature':
      return convertTemperature(measure, system)
    case 'length':
      return convertLength(measure, system)
    case 'butter':
      return isButter ? { value: measure.value * STICK_GRAMS, unit: 'g' } : measure
    case 'mass':
    case 'volume':
      return system === 'us'
        ? recipeUsMeasure(measure, volumeConvention)
        : metricMeasure(measure, { to: kind === 'mass' ? 'g' : 'ml', volumeConvention })
    case undefined:
      return measure
  }
}

function metricMeasure(
  { value: amount, unit }: Measure,
  { to, volumeConvention }: { to: 'g' | 'ml'; volumeConvention: VolumeConvention | null },
): Measure | null {
  const wanted = { to, volumeConvention, toVolumeConvention: 'metric' } as const
  const value = convertRecipeQuantity({ amount, unit, ...wanted })
  if (value === null) return null
  return to === 'ml' && value >= 1000 ? { value: value / 1000, unit: 'l' } : { value, unit: to }
}
