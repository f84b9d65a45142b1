import { isPositive } from '@fendles/core/values/isPositive'

export type Portion = 'half' | 'one' | 'two' | 'whole'

const SERVINGS = { half: 0.5, one: 1, two: 2 }

/** A quotient can miss the whole by its last digit. */
const WHOLE = 1 - 1e-9

/** The part of the batch that a portion is; null for one that is larger. */
export function shareOf(portion: Portion, servings: number | null): number | null {
  if (portion === 'whole') return 1
  if (!isPositive(servings)) return null
  const share = SERVINGS[portion] / servings
  return share <= 2 - WHOLE ? Math.min(1, share) : null
}

/** The portions to choose from. The whole stands apart unless one of the others is all there is. */
export function portionsOf(servings: number | null): Portion[] {
  const some = (['half', 'one', 'two'] as const).filter((portion) => shareOf(portion, servings))
  return some.some((portion) => isWhole(portion, servings)) ? some : [...some, 'whole']
}

/** The portion shown: what the person chose, as long as the recipe makes so much. */
export function portionInForce(wanted: Portion | null, servings: number | null): Portion {
  const offered = portionsOf(servings)
  const all = offered.find((portion) => isWhole(portion, servings)) ?? 'whole'
  if (wanted && offered.includes(wanted)) return wanted
  return wanted !== 'whole' && offered.includes('one') ? 'one' : all
}

function isWhole(portion: Portion, servings: number | null): boolean {
  return (shareOf(portion, servings) ?? 0) >= WHOLE
}
