/*
 * Words a food record's energy in whole kcal per 100 g, or returns null if it is negative or no
 * number.
 */
import { localeNumber } from '@fendles/core/recipes/amounts/localeNumber'
import type { FoodRecord } from '@fendles/core/recipes/records/recordContents'

export function energyIn100g({ per100g }: FoodRecord, locale: string): string | null {
  const { calories } = per100g
  if (typeof calories !== 'number' || calories < 0) return null
  return `${localeNumber(Math.round(calories), locale)} kcal in 100 g`
}
