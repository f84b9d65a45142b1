import { heldTextGraphemeBoundaries } from './graphemes'
import type { HeldRange } from './heldText'

/** A range as someone outside gives it; "utf16" is the only unit. */
export type QuotedRange = HeldRange & { unit: string }

export type RangeProblem = 'invalid_range' | 'split_grapheme'

/** What is wrong with a range of the text, if anything. */
export function problemOfRange(
  text: string,
  { unit, start, end }: QuotedRange,
): RangeProblem | null {
  const isInside = 0 <= start && start <= end && end <= text.length
  if (unit !== 'utf16' || !Number.isInteger(start) || !Number.isInteger(end) || !isInside) {
    return 'invalid_range'
  }
  const boundaries = heldTextGraphemeBoundaries(text)
  return boundaries.has(start) && boundaries.has(end) ? null : 'split_grapheme'
}
