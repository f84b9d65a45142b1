/*
 * Moves pure additions and pure removals along equal neighbouring tokens to where they best fit
 * line edges, and leaves replacements where they are. Runs are handled from left to right: each
 * may slide back to the end of the run placed before it and forward to the start of the next one,
 * which has not moved yet. A score passed to the search picks the spot, and slid runs of one kind
 * that meet are joined.
 */
import type { Run } from '../diff/runDiff'
import { type CutText, isBreakAt, isLineEnd, isLineStart } from './cutText'

/** Slides additions and removals along repeated tokens to where they cover whole lines. */
export function slideRuns(runs: Run[], base: CutText, other: CutText): Run[] {
  const placed: Run[] = []
  runs.forEach((run, index) => {
    const last = placed.at(-1)
    const next = runs[index + 1]
    const adds = run.aFrom === run.aTo
    const removes = run.bFrom === run.bTo
    if (!adds && !removes) {
      placed.push(run)
      return
    }
    const by = adds
      ? bestSlide(other.exact, {
          from: run.bFrom,
          to: run.bTo,
          least: last?.bTo ?? 0,
          most: next?.bFrom ?? other.exact.length,
          score: (from, to) =>
            additionScore(base, other, { from, to, at: from - run.bFrom + run.aFrom }),
        })
      : bestSlide(base.exact, {
          from: run.aFrom,
          to: run.aTo,
          least: last?.aTo ?? 0,
          most: next?.aFrom ?? base.exact.length,
          score: (from, to) => Number(isEdge(base, from)) + Number(isEdge(base, to)),
        })
    const slid = {
      aFrom: run.aFrom + by,
      aTo: run.aTo + by,
      bFrom: run.bFrom + by,
      bTo: run.bTo + by,
    }
    const sameKind = adds ? last?.aFrom === last?.aTo : last?.bFrom === last?.bTo
    // Without an earlier run both sides of the comparison above are undefined and so equal, hence
    // the check of last itself.
    if (last && sameKind && last.aTo === slid.aFrom && last.bTo === slid.bFrom) {
      last.aTo = slid.aTo
      last.bTo = slid.bTo
    } else {
      placed.push(slid)
    }
  })
  return placed
}

type Slide = {
  from: number
  to: number
  least: number
  most: number
  score: (from: number, to: number) => number
}

/** How far the tokens from..to move to their best place; the rightmost of equally good ones. */
function bestSlide(tokens: readonly string[], { from, to, least, most, score }: Slide): number {
  let left = 0
  // A step is possible while the token that enters equals the one that leaves, so the text stays
  // the same: in x y x y, the range 2..4 can slide to 0..2.
  while (from + left > least && tokens[from + left - 1] === tokens[to + left - 1]) left--
  let right = 0
  while (to + right < most && tokens[from + right] === tokens[to + right]) right++
  let best = right
  let bestScore = score(from + right, to + right)
  // Starts at the right end and replaces the best only for a higher score, so ties stay rightmost.
  for (let by = right - 1; by >= left; by--) {
    const byScore = score(from + by, to + by)
    if (byScore <= bestScore) continue
    best = by
    bestScore = byScore
  }
  return best
}

function additionScore(
  base: CutText,
  other: CutText,
  { from, to, at: place }: { from: number; to: number; at: number },
): number {
  const endsALine = isBreakAt(other, to - 1) && isEdge(base, place)
  const opensALine = isBreakAt(other, from) && isLineEnd(base, place)
  return Number(endsALine || opensALine)
}

function isEdge(base: CutText, index: number): boolean {
  return isLineStart(base, index) || index === base.tokens.length
}
