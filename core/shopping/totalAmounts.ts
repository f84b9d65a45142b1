import { recipeAmountHasNumber } from '../recipes/amounts/amountQuestions'
import { pluralizeUnit } from '../recipes/amounts/countedUnits'
import { ingredientIsButter } from '../recipes/amounts/otherMeasures'
import { isSameUnit, measureKind, STICK_GRAMS } from '../recipes/amounts/recipeUnits'
import { scaleRecipeAmount } from '../recipes/amounts/scaleRecipeAmount'
import type { Amount } from '../recipes/records/recordContents'
import { amountInUnit, plainAmount } from './amountInUnit'

export type NeededAmount = { amount: Amount | null; scale: number }

type Total = {
  /** Several amounts if they can't be added up: 2 onions and 150 g of onions. */
  amounts: Amount[]
  /** Whether some amounts are unknown, as in "200 ml + more". */
  hasMore: boolean
}

/** Values outside this range are mistakes and couldn't be displayed sensibly. */
const isReadable = (value: number) => value >= 0.001 && value <= 1_000_000

/** Adds up the amounts of a food called `name`. */
export function totalAmounts(needs: readonly NeededAmount[], name = ''): Total {
  const total: Total = { amounts: [], hasMore: false }
  const isWeighed = needs.some(({ amount }) => measureKind(amount?.unit) === 'mass')
  const isWeighedButter = isWeighed && ingredientIsButter(name)
  for (const { amount: written, scale } of needs) {
    const amount = written && isWeighedButter ? sticksInGrams(written) : written
    const needed = amount && (scaleRecipeAmount(amount, scale) ?? amount)
    if (!needed || !recipeAmountHasNumber(needed) || !isReadable(needed.value ?? 1)) {
      total.hasMore = true
      continue
    }
    const joined = total.amounts.map((other) => sum(other, needed))
    const sumIndex = joined.findIndex((both) => both !== null)
    total.amounts = total.amounts.map(
      (other, index) => (index === sumIndex && joined[sumIndex]) || other,
    )
    if (sumIndex === -1) total.amounts.push(plainAmount(needed) ?? needed)
  }
  return total
}

function sticksInGrams(amount: Amount): Amount {
  const { value, upperValue, unit } = amount
  if (value === null || !isSameUnit(unit, 'stick')) return amount
  const upperGrams = upperValue && upperValue * STICK_GRAMS
  return { ...amount, value: value * STICK_GRAMS, upperValue: upperGrams, unit: 'g', text: '' }
}

/** Null if the amounts can't be added up. */
function sum(one: Amount, other: Amount): Amount | null {
  const first = plainAmount(one)
  const second = first && amountInUnit(other, first.unit)
  if (!second) return addPackages(one, other)
  // The larger amount decides the unit: nobody looks for 138 tbsp of milk, but for a little more than 2 l.
  return second.value > first.value ? addTo(other, first) : addTo(first, second)
}

function addTo(larger: Amount, smaller: Amount): Amount | null {
  const first = plainAmount(larger)
  const second = first && amountInUnit(smaller, first.unit)
  if (!second) return null
  const { value, upperValue } = first
  const isRange = upperValue !== null || second.upperValue !== null
  return {
    ...first,
    value: value + second.value,
    upperValue: isRange ? (upperValue ?? value) + (second.upperValue ?? second.value) : null,
  }
}

/** Adds packages of the same size: "1 × 400 g tin" and two more. */
function addPackages(one: Amount, other: Amount): Amount | null {
  const [first, second] = [one.expression, other.expression]
  if (first?.kind !== 'package' || second?.kind !== 'package') return null
  const isSame =
    first.size.value === second.size.value &&
    first.size.unit === second.size.unit &&
    pluralizeUnit(first.packageName, 1) === pluralizeUnit(second.packageName, 1)
  return isSame
    ? scaleRecipeAmount(one, (first.count.value + second.count.value) / first.count.value)
    : null
}
