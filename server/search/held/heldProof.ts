import type { HeldRange, HeldText } from './heldText'
import { problemOfRange, type RangeProblem } from './quotedRange'

/** Claims that the held text contains `quote` at `range`. */
type HeldTextProof = { format?: string; range: HeldRange; quote: string }

type ProofOutcome =
  { ok: true } | { ok: false; reason: 'wrong_format' | 'quote_mismatch' | RangeProblem }

export function validateHeldTextProof(held: HeldText, proof: HeldTextProof): ProofOutcome {
  const { format, range, quote } = proof
  if (held.view !== 'canonical' || (format !== undefined && format !== held.format)) {
    return { ok: false, reason: 'wrong_format' }
  }
  const problem = problemOfRange(held.text, range)
  if (problem) return { ok: false, reason: problem }
  const isQuote = held.text.slice(range.start, range.end) === quote
  return isQuote ? { ok: true } : { ok: false, reason: 'quote_mismatch' }
}
