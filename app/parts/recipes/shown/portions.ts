import { isPositive } from '@fendles/core/values/isPositive'

export type PortionChoice = 'half' | 'one' | 'two' | 'whole'

const SERVINGS = { half: 0.5, one: 1, two: 2 }

/** Shares above this count as the whole batch, because divisions are rounded. */
const ALMOST_WHOLE = 1 - 1e-9

/**
 * The portion as a share of the recipe: one of four servings is 0.25. Null if `servings` is unknown
 * or smaller than the portion.
 */
export function shareOf(portion: PortionChoice, servings: number | null): number | null {
  if (portion === 'whole') return 1
  if (!isPositive(servings)) return null
  const share = SERVINGS[portion] / servings
  // Allows for rounding here too: this is as far above 1 as `ALMOST_WHOLE` is below.
  return share <= 2 - ALMOST_WHOLE ? Math.min(1, share) : null
}

/** The choices, without "whole" if another portion is the same size. */
export function portionsOf(servings: number | null): PortionChoice[] {
  const some = (['half', 'one', 'two'] as const).filter((portion) => shareOf(portion, servings))
  return some.some((portion) => isWhole(portion, servings)) ? some : [...some, 'whole']
}

/** The person's choice if possible, otherwise one serving, otherwise the whole batch. */
export function shownPortion(wanted: PortionChoice | null, servings: number | null): PortionChoice {
  const offered = portionsOf(servings)
  const all = offered.find((portion) => isWhole(portion, servings)) ?? 'whole'
  if (wanted && offered.includes(wanted)) return wanted
  return wanted !== 'whole' && offered.includes('one') ? 'one' : all
}

function isWhole(portion: PortionChoice, servings: number | null): boolean {
  return (shareOf(portion, servings) ?? 0) >= ALMOST_WHOLE
}
