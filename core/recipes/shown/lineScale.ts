import { recipeLineHoldsUnscalableQuantity } from '../amounts/amountQuestions'
import type { Amount } from '../records/recordContents'

type Line = { text: string; amount: Amount; preparation?: string | null }

/** What an ingredient is multiplied by in so large a batch: 1 where its amount can't follow. */
export function lineScale(line: Line, batchScale: number): number {
  return batchScale === 1 || recipeLineHoldsUnscalableQuantity(line) ? 1 : batchScale
}
