import { recipeLineHoldsUnscalableQuantity } from '../amounts/amountQuestions'
import type { Amount } from '../records/recordContents'

type Line = { text: string; amount: Amount; preparation?: string | null }

/** The factor for an ingredient's amount. 1 if the amount can't be multiplied. */
export function lineScale(line: Line, batchScale: number): number {
  return batchScale === 1 || recipeLineHoldsUnscalableQuantity(line) ? 1 : batchScale
}
