import type { CostEstimate } from '@fendles/core/wire/olderNotes'

/** A run stops when it has cost this much, if the model's price is known. */
export const MAX_COST_USD = 5

/** `usd` is null if the model's price is unknown. */
export type Cost = { answers: number; usd: number | null }

/** Estimates the cost of the remaining notes from the first few. `cost` is null if there is no model. */
export function estimateRest(
  { size: sampleSize, cost }: { size: number; cost: Cost | null },
  remaining: number,
): CostEstimate {
  // Without a model, reading is free. No answers would mean that the price of one isn't known yet.
  const { answers, usd } = cost ?? { answers: 1, usd: 0 }
  const estimate = { sampleSize, sampleCostUsd: usd ?? 0, remaining, ceilingUsd: MAX_COST_USD }
  if (usd === null)
    return { ...estimate, projectedRemainingUsd: null, unknownReason: 'pricing_unknown' }
  if (answers === 0)
    return { ...estimate, projectedRemainingUsd: null, unknownReason: 'no_billed_sample' }
  return { ...estimate, projectedRemainingUsd: (usd / answers) * remaining, unknownReason: null }
}
