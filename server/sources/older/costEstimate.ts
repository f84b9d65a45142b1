import type { CostEstimate } from '@fendles/core/wire/olderNotes'

/** What one run may cost. */
export const MAX_COST_USD = 5

/** `usd` is null where nobody knows the price of the model. */
export type Cost = { answers: number; usd: number | null }

/** What the rest will cost, going by the first few notes. `cost` is null where there is no model to pay. */
export function estimateRest(
  { size: sampleSize, cost }: { size: number; cost: Cost | null },
  remaining: number,
): CostEstimate {
  const { answers, usd } = cost ?? { answers: 1, usd: 0 }
  const known = { sampleSize, sampleCostUsd: usd ?? 0, remaining, ceilingUsd: MAX_COST_USD }
  if (usd === null)
    return { ...known, projectedRemainingUsd: null, unknownReason: 'pricing_unknown' }
  if (answers === 0)
    return { ...known, projectedRemainingUsd: null, unknownReason: 'no_billed_sample' }
  return { ...known, projectedRemainingUsd: (usd / answers) * remaining, unknownReason: null }
}
