import { heldTextGraphemeBoundaries } from './graphemes'
import type { HeldRange } from './heldText'

export type RangeProblem = 'invalid_range' | 'split_grapheme'

export function problemOfRange(text: string, { start, end }: HeldRange): RangeProblem | null {
  const isInside = 0 <= start && start <= end && end <= text.length
  if (!Number.isInteger(start) || !Number.isInteger(end) || !isInside) return 'invalid_range'
  const boundaries = heldTextGraphemeBoundaries(text)
  return boundaries.has(start) && boundaries.has(end) ? null : 'split_grapheme'
}
