import { MIN_RECIPE_SERVINGS } from '@fendles/core/recipes/records/recipeServings'

/** From 2.5, repeated calls give 1.5, 1 and 0.5. */
export function servingsDown(servings: number): number {
  return servings > 1 ? Math.max(1, servings - 1) : MIN_RECIPE_SERVINGS
}

export function servingsUp(servings: number): number {
  return servings >= 1 ? servings + 1 : 1
}

export function servingsCanDecrease(servings: number): boolean {
  return servings > MIN_RECIPE_SERVINGS
}

export function servingsNumber(servings: number): string {
  return servings === 0.5 ? '½' : String(Math.round(servings * 100) / 100)
}

export const servingsWord = (servings: number | null) =>
  servings !== null && servings <= 1 ? 'serving' : 'servings'
