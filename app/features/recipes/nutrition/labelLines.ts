/*
 * Turns the nutrients of a dish into worded lines for the label. A fixed table sets the order,
 * units and daily values, and nutrients that the dish has no value for are skipped. If the dish
 * has upper values, amounts and percentages become ranges.
 */
import type { DishNutrients, Nutrients } from '@fendles/app/parts/recipes/shown/servingEnergy'
import { localeNumber } from '@fendles/core/recipes/amounts/localeNumber'

type Line = {
  key: keyof Nutrients
  name: string
  unit: 'g' | 'mg'
  /** The recommended or maximum daily amount for an adult who eats 2,000 kcal. */
  daily?: number
  /** Whether this is part of a nutrient above it, as sugars and fibre are of carbohydrates. */
  isPart?: boolean
}

/**
 * The label keeps this order, so a part has to follow the nutrient that it belongs to.
 */
const LINES: Line[] = [
  { key: 'fat', name: 'Fat', unit: 'g', daily: 78 },
  { key: 'saturatedFat', name: 'Saturated', unit: 'g', daily: 20, isPart: true },
  { key: 'carbs', name: 'Carbohydrates', unit: 'g', daily: 275 },
  { key: 'sugars', name: 'Sugars', unit: 'g', isPart: true },
  { key: 'fiber', name: 'Fibre', unit: 'g', daily: 28, isPart: true },
  { key: 'protein', name: 'Protein', unit: 'g', daily: 50 },
  { key: 'cholesterol', name: 'Cholesterol', unit: 'mg', daily: 300 },
  { key: 'sodium', name: 'Sodium', unit: 'mg', daily: 2300 },
  { key: 'potassium', name: 'Potassium', unit: 'mg', daily: 4700 },
  { key: 'calcium', name: 'Calcium', unit: 'mg', daily: 1300 },
  { key: 'iron', name: 'Iron', unit: 'mg', daily: 18 },
]

export type LabelLine = Pick<Line, 'key' | 'name' | 'isPart'> & {
  /** "12 g", "12–15 g" */
  amount: string
  /** "15%". Null if there is no daily value. */
  daily: string | null
}

export function labelLines({ nutrients, upper }: DishNutrients, locale: string): LabelLine[] {
  return LINES.flatMap(({ key, name, unit, daily, isPart }) => {
    const least = nutrients[key]
    // Just a missing value is skipped. A zero is known, so it gets a line.
    if (least === undefined) return []
    const most = upper?.[key] ?? least
    // Compares the written texts, not the numbers. 12.1 and 12.3 are both written “12”, so they
    // give “12” and not “12–12”.
    const range = (write: (amount: number) => string) => {
      const [from, to] = [write(least), write(most)]
      return from === to ? from : `${from}–${to}`
    }
    // Stays undefined for nutrients without a daily value, such as sugars. A share of zero is the
    // text “0”, which counts as true, so it is shown as “0%”.
    const percent =
      daily && range((amount) => localeNumber(Math.round((amount / daily) * 100), locale))
    return {
      key,
      name,
      isPart,
      amount: `${range((amount) => nutrientNumber(amount, locale))} ${unit}`,
      daily: percent ? `${percent}%` : null,
    }
  })
}

/** "0.4", "12" */
export function nutrientNumber(amount: number, locale: string): string {
  // 7.8 keeps its decimal, while 15.6 becomes “16”.
  return localeNumber(amount, locale, { maximumFractionDigits: amount < 9.95 ? 1 : 0 })
}
