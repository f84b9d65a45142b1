import type { QuantityPart } from '../records/recordContents'
import type { AmountRead } from './amountFrom'
import { isPackage, pluralizeUnit, splitLeadingUnit } from './countedUnits'
import { isEquivalentMeasure } from './isEquivalentMeasure'
import { type PartAt, partAt, TIMES } from './partAt'
import { measureKind, recipeUnitIsHousehold } from './recipeUnits'
import {
  type MeasureInText,
  readMeasuresAfterAmount,
  readMeasuresInBrackets,
  skipRepeatedMeasures,
} from './repeatedMeasures'

const HYPHEN = /^\s*[-–]\s*(?=[\d.])/
/** "6-8 oz cans" are six cans of 8 oz, but "12-15 oz cans" could also be cans of 12 to 15 oz. */
const MAX_CERTAIN_COUNT = 6
/** The usual size of a tin: "2 tins (800 g)" are two of 400 g. */
const TIN = { value: 400, unit: 'g', text: '400 g' }

/**
 * Reads an amount of packages: "2 x 400 g tins tomatoes", "1 (14 oz) can beans", "2 cans (400 ml each) milk" or "400
 * g tin tomatoes".
 */
export function packageAt(first: PartAt): AmountRead | null {
  const found = first.part.unit ? packageOfSize(first) : countedPackage(first)
  if (!found) return null
  const { count, size, packageName, rest } = found
  const text = `${count.text} × ${size.text} ${packageName}`.trim()
  // Drained food weighs less than the size of its tin.
  const edibleWeight = !/\bdrained\b/i.test(rest)
  const expression = { kind: 'package', count, size, packageName, edibleWeight } as const
  const unit = packageName ? pluralizeUnit(packageName.toLowerCase(), 1) : null
  return { amount: { value: count.value, upperValue: null, unit, text, expression }, rest }
}

type Size = Pick<MeasureInText, 'value' | 'unit'>
type Package = { count: QuantityPart; size: QuantityPart; packageName: string; rest: string }

function countedPackage({ part: count, rest }: PartAt): Package | null {
  const times = TIMES.exec(rest)?.[0]
  const hyphen = HYPHEN.exec(rest)?.[0]
  const inner = rest.slice((times ?? hyphen)?.length).replace(/^\s*\(([^()]{1,20})\)/, ' $1')
  const size = partAt(inner)
  const counted = size?.part.unit ? countWordAfterSize(size) : null
  if (!size?.part.unit || (!times && !counted)) return null
  if (
    hyphen &&
    !(canBePackageSize(size.part) && isCountOf(count.value, size.part.value, counted?.word))
  )
    return null
  return {
    count,
    size: size.part,
    packageName: counted?.word ?? '',
    rest: counted?.rest ?? size.rest,
  }
}

/**
 * Whether the first number counts packages, as in "2-15 oz cans" and "1-8 oz package". "A 14-15 oz can" is a range of
 * sizes.
 */
function isCountOf(count: number, size: number, word = ''): boolean {
  if (!isPackage(word) || !Number.isInteger(count) || count >= size) return false
  const isMany = pluralizeUnit(word, 1) !== word
  return count <= (isMany ? MAX_CERTAIN_COUNT : 1) || size >= (isMany ? 2 : 4) * count
}

function packageOfSize({ part, rest }: PartAt): Package | null {
  const { value, numberText: text, unitText = '' } = part
  if (isPackage(part.unit)) {
    const [whole = '', inside = '', each] = /^\s*\(([^()]{1,30}?)(\s+each)?\)/i.exec(rest) ?? []
    // "½ box (8 oz)" is unclear: 8 oz could be the whole box or the half.
    if (inside && !each && !Number.isInteger(value)) return null
    // "2 cans 400 g beans" and "1 tin/400g beans" give the size without brackets.
    const size = partAt(inside || rest.replace(/^\s*\//, ''))
    if (!size || !canBePackageSize(size.part)) return null
    if (inside && !areOfPackage(readMeasuresInBrackets(inside), size.part)) return null
    const count = { value, unit: null, text }
    const after = inside ? rest.slice(whole.length) : size.rest
    const isOfAll =
      !each && value > 1 && size.part.unit === 'g' && size.part.value === value * TIN.value
    return { count, size: isOfAll ? TIN : size.part, packageName: unitText, rest: after }
  }
  const counted = canBePackageSize(part) ? countWordAfterSize({ part, rest }) : null
  if (!counted || !isPackage(counted.word)) return null
  const one = { value: 1, unit: null, text: '1' }
  return { count: one, size: part, packageName: counted.word, rest: counted.rest }
}

/** Reads the package after its size, which may be repeated in another unit: "400g/14oz tins", "400 g (14 oz) tins". */
function countWordAfterSize(size: PartAt): ReturnType<typeof splitLeadingUnit> {
  const { measures, rest } = readMeasuresAfterAmount(skipRepeatedMeasures(size).rest)
  return areOfPackage([size.part, ...measures], size.part) ? splitLeadingUnit(rest) : null
}

/** Whether all measures are the size of one package, as in "14 oz/398 ml", but not "7 g or 2 tsp". */
function areOfPackage(measures: readonly Size[], size: Size): boolean {
  const isSize = (one: Size) =>
    isEquivalentMeasure(size, one) ||
    (canBePackageSize(one) && measureKind(one.unit) !== measureKind(size.unit))
  return measures.length > 0 && measures.every(isSize)
}

/** Packages are labelled by weight or volume, but not in cups or spoons. */
export function canBePackageSize({ unit }: Pick<QuantityPart, 'unit'>): boolean {
  const kind = measureKind(unit)
  return kind === 'mass' || (kind === 'volume' && !recipeUnitIsHousehold(unit))
}
