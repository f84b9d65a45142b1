import { durationWording } from '@fendles/core/wording/durationWording'
import { factLine } from '@fendles/core/wording/factLine'
import { type RecipeTimes, recipeTimeMinutes } from './shown/recipeTime'
import { servingsNumber, servingsWord } from './shown/servingSteps'

type Facts = RecipeTimes & { servings?: number | null }

/** "1h 30m · 4 servings". Null if neither is known. */
export function recipeFacts({ servings, ...times }: Facts): string | null {
  return factLine([durationWording(recipeTimeMinutes(times)), servingsWording(servings)])
}

/** "½ serving", "2.5 servings" */
export function servingsWording(servings: number | null | undefined): string | null {
  if (!servings || !Number.isFinite(servings) || servings < 0) return null
  return `${servingsNumber(servings)} ${servingsWord(servings)}`
}
