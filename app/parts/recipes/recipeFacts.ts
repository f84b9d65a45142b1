import { durationWording } from '@fendles/core/wording/durationWording'
import { factLine } from '@fendles/core/wording/factLine'
import { servingsNumber, servingsWord } from './shown/servingSteps'

type Facts = { totalMinutes?: number | null; servings?: number | null }

/** "1h 30m · 4 servings". Null if neither is known. */
export function recipeFacts({ totalMinutes, servings }: Facts): string | null {
  return factLine([durationWording(totalMinutes), servingsWording(servings)])
}

/** "½ serving", "2.5 servings" */
export function servingsWording(servings: number | null | undefined): string | null {
  if (!servings || !Number.isFinite(servings) || servings < 0) return null
  return `${servingsNumber(servings)} ${servingsWord(servings)}`
}
