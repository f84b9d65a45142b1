import { collapseWhitespace } from '../ids/textFolding'
import { startWithCapital } from '../values/startWithCapital'

export const MEAL_TYPES = [
  'breakfast',
  'lunch',
  'dinner',
  'side',
  'dessert',
  'snack',
  'drink',
] as const

export type MealType = (typeof MEAL_TYPES)[number]

/** Normalizes "italian", "Italian cuisine" and "Italian food" to the same term, so that lists can be filtered by it. */
export function foldCuisine(cuisine: string | null | undefined): string | null {
  const words = collapseWhitespace(cuisine ?? '').replace(/\s+(?:cuisine|cooking|food|style)$/i, '')
  return words === '' ? null : startWithCapital(words.toLowerCase())
}
