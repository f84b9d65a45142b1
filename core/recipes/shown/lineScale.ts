import { recipeLineHoldsUnscalableQuantity } from '../amounts/amountQuestions'
import type { Amount } from '../records/recordContents'

type Line = { text: string; amount: Amount; preparation?: string | null }

/** What to multiply the line's amount by: `batchScale`, or 1 if the amount can't be multiplied. */
export function lineScale(line: Line, batchScale: number): number {
  return batchScale === 1 || recipeLineHoldsUnscalableQuantity(line) ? 1 : batchScale
}
