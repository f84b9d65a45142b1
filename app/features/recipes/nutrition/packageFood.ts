import { typedNumber } from '@fendles/app/parts/recipes/typedNumber'
import type { ChosenFood } from '@fendles/core/recipes/records/recordContents'

export type PackageField = 'servingGrams' | 'calories' | 'fat' | 'carbs' | 'protein'

export type TypedPackage = Record<PackageField | 'label', string>

/** Slightly more than pure fat has, because packages round their values. */
const MAX_KCAL_PER_GRAM = 9.5

/** Null if a value is missing or not plausible. */
export function packageFood(typed: TypedPackage, locale: string): ChosenFood | null {
  const number = (field: PackageField) => {
    const read = typedNumber(typed[field], locale, { allowZero: true, maximum: 1e5 })
    return read.status === 'valid' ? read.value : Number.NaN
  }
  const label = typed.label.trim()
  const servingGrams = number('servingGrams')
  const [calories, fat, carbs, protein] = [
    number('calories'),
    number('fat'),
    number('carbs'),
    number('protein'),
  ]
  // Rounded values can add up to slightly more than the weight. A missing value is NaN, which fails every comparison.
  const fits =
    fat + carbs + protein <= servingGrams * 1.05 && calories <= servingGrams * MAX_KCAL_PER_GRAM
  if (label === '' || !(servingGrams >= 0.1) || !fits) return null
  return { type: 'package', label, servingGrams, calories, fat, carbs, protein }
}
