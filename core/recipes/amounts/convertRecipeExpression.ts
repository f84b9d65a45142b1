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

type Reading = {
  system: UnitSystem
  /** Whether the expression uses American or metric cups and spoons. */
  volumeConvention: VolumeConvention | null
  /** Only a stick of butter has a known weight. */
  isButter?: boolean
}

/** Converts an expression to the reader's unit system. Returns null if a part can't be converted. */
export function convertRecipeExpression(
  expression: QuantityExpression,
  reading: Reading,
): QuantityExpression | null {
  const [first, second] = expressionParts(expression)
  if (!first) return null
  switch (expression.kind) {
    case 'range': {
      const lower = convertPart(first, reading)
      const upper = lower && second && convertUpperEnd(second, { ...reading, before: first, lower })
      return withParts(expression, second ? [lower, upper ?? null] : [lower])
    }
    case 'package':
      return withParts(expression, [first, convertSize(expression.size, reading)])
    default:
      return withParts(
        expression,
        expressionParts(expression).map((part) => convertPart(part, reading)),
      )
  }
}

/** Keeps the part's original words, which show where its number and unit stood. */
function convertPart(part: QuantityPart, reading: Reading): QuantityPart | null {
  const { value, unit } = part
  if (!unit || isUnitOf(reading.system, unit)) return part
  const measure = isPositive(value) ? convertMeasure({ value, unit }, reading) : null
  return measure && { ...part, ...measure }
}

/** Cans and bottles are sold in fluid ounces, not in cups. */
function convertSize(size: QuantityPart, reading: Reading): QuantityPart | null {
  const { value: amount, unit } = size
  const isVolume = MEASURE_UNITS.get(recipeUnitName(unit ?? ''))?.kind === 'volume'
  if (!unit || !isVolume || reading.system !== 'us' || isUnitOf('us', unit)) {
    return convertPart(size, reading)
  }
  const { volumeConvention } = reading
  const result = convertRecipeQuantity({ amount, unit, to: 'fl oz', volumeConvention })
  if (result.status !== 'converted') return null
  // A smaller size is that of a spoon, such as 5 ml, and stays as it is: nobody has a spoon of 0.17 fl oz.
  return result.amount < 1 ? size : { ...size, value: result.amount, unit: 'fl oz' }
}

/** Uses the unit of the lower end. Otherwise "2–5 cups" would begin in millilitres and end in litres. */
function convertUpperEnd(
  upper: QuantityPart,
  { before, lower, ...reading }: Reading & { before: QuantityPart; lower: QuantityPart },
): QuantityPart | null {
  const { volumeConvention, system } = reading
  if (lower === before || !lower.unit || !upper.unit) return convertPart(upper, reading)
  const result = convertRecipeQuantity({
    amount: upper.value,
    unit: upper.unit,
    to: lower.unit,
    volumeConvention,
    toVolumeConvention: system,
  })
  return result.status === 'converted'
    ? { ...upper, value: result.amount, unit: lower.unit }
    : convertPart(upper, reading)
}

function convertMeasure(measure: Measure, reading: Reading): Measure | null {
  const { system, volumeConvention, isButter } = reading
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
  const result = convertRecipeQuantity({ amount, unit, ...wanted })
  if (result.status !== 'converted') return null
  return to === 'ml' && result.amount >= 1000
    ? { value: result.amount / 1000, unit: 'l' }
    : { value: result.amount, unit: to }
}
