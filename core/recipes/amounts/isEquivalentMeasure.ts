import type { Amount, QuantityPart, VolumeConvention } from '../records/recordContents'
import { MM_IN_INCH } from './otherMeasures'
import {
  MASS_GRAMS,
  METRIC_VOLUME_ML,
  measureKind,
  recipeUnitName,
  STICK_GRAMS,
  US_VOLUME_ML,
} from './recipeUnits'

type Measured = Pick<Amount, 'value' | 'unit' | 'expression'> & { upperValue?: number | null }

/** Measures such as ounces and grams count as equal up to this ratio, because cookbooks round: 2 oz become 50 g. */
const MAX_RATIO = 1.15

const OTHER_SIZES = [
  ...MASS_GRAMS,
  ['stick', STICK_GRAMS],
  ['mm', 1],
  ['cm', 10],
  ['in', MM_IN_INCH],
] as const
const SIZES: Record<VolumeConvention, ReadonlyMap<string, number>> = {
  us: new Map([...OTHER_SIZES, ...US_VOLUME_ML]),
  metric: new Map([...OTHER_SIZES, ...METRIC_VOLUME_ML]),
}
const CONVENTIONS = ['us', 'metric'] as const

/**
 * Whether `other` only repeats the amount of `one`, as in "1 cup (240 ml)". Whether `one` is measured in US or in
 * metric cups isn't known, so `other` must match both sizes.
 */
export function isEquivalentMeasure(one: Measured, other: Measured): boolean {
  const [ends, others] = [endsOf(one), endsOf(other)]
  const units = new Set([...ends, ...others].flat().map(({ unit }) => recipeUnitName(unit ?? '')))
  const kinds = new Set([...units].map((unit) => (unit === 'stick' ? 'mass' : measureKind(unit))))
  // In "1 stick (113 g)", the weight isn't redundant, because not everybody knows what a stick
  // weighs.
  if (kinds.size > 1 || (one.unit === 'stick' && other.unit !== 'stick')) return false
  // Cookbooks don't round between grams and kilograms, or between ounces and pounds: "950 g – 1 kg" are two amounts,
  // and "1 lb 14 oz" isn't two pounds.
  const isExact = [/^(?:k?g|[cdm]?l)$/, /^(?:lb|oz)$/].some((system) =>
    [...units].every((unit) => units.size === 1 || system.test(unit)),
  )
  const maxRatio = isExact ? 1.001 : MAX_RATIO
  return CONVENTIONS.every((convention) =>
    CONVENTIONS.some((otherConvention) =>
      [0, -1].every((end) => {
        const size = sizeOf(ends.at(end), convention)
        const otherSize = sizeOf(others.at(end), otherConvention)
        return Math.max(size, otherSize) <= maxRatio * Math.min(size, otherSize)
      }),
    ),
  )
}

/** A range has two ends. Each end is a list of parts to add up, such as 1 lb and 14 oz. */
function endsOf({ value, upperValue, unit, expression }: Measured): QuantityPart[][] {
  if (expression?.kind === 'sum') return [expression.parts]
  if (expression?.kind === 'package') return [[expression.size]]
  return [value, upperValue].flatMap((end) => (end ? [[{ value: end, unit, text: '' }]] : []))
}

/** The total in grams, millilitres or millimetres. NaN if a unit is unknown. */
function sizeOf(parts: readonly QuantityPart[] = [], convention: VolumeConvention): number {
  const sizes = parts.map(
    ({ value, unit }) => value * (SIZES[convention].get(recipeUnitName(unit ?? '')) ?? Number.NaN),
  )
  return sizes.reduce((sum, size) => sum + size, 0)
}
