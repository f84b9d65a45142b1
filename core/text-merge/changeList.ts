/*
 * Works out which base tokens gave way to which text on the way from one cut text to another. The
 * diff compares keys, which leave out spaces, so tokens that differ only in spacing are added to
 * its runs afterwards. Pure additions and removals then slide to line edges, and the runs become
 * trimmed changes in base order. Reading the texts a second time with ties settled differently
 * shows where the result is open to doubt.
 */
import { at, intAt } from './at'
import {
  type CutText,
  endsLine,
  isBreakAt,
  isLineEnd,
  isLineStart,
  jams,
  textBetween,
} from './cutText'
import type { Ties } from './likeness'
import type { Run } from './runDiff'
import { diffTokenRuns } from './tokenRuns'

/** The base tokens from `f` to `t` gave way to `put`, which stands at offset `at` of the other text. */
export type Change = { f: number; t: number; put: string; at: number }

/**
 * An empty change passes as well, but changesOf drops those before they reach a caller.
 */
export function isAddition({ f, t }: Change): boolean {
  return f === t
}

export function isRemoval({ f, t, put }: Change): boolean {
  return f < t && put === ''
}

/** Base token indices, both included. */
type BaseStretch = { first: number; last: number }

/** `unsure` is where the changes can be read in another way that is as good. */
export type Reading = { changes: Change[]; unsure: BaseStretch | null }

export function readChanges(base: CutText, other: CutText): Reading {
  const changes = changesBetween(base, other)
  return { changes, unsure: differingStretch(changes, changesBetween(base, other, 'skip')) }
}

function differingStretch(one: Change[], two: Change[]): BaseStretch | null {
  // Past the end of a list `a` is undefined and counts as different, which stops the prefix loop
  // even when both lists are equal.
  const same = (a: Change | undefined, b: Change | undefined) =>
    a !== undefined && a.f === b?.f && a.t === b.t && a.put === b.put
  let start = 0
  while (same(one[start], two[start])) start++
  let end = 0
  // Taking `start` off keeps a change from counting in both the prefix and the suffix: for [X] and
  // [X, X] the prefix takes one, the suffix none, and one X is left as differing.
  while (
    end < Math.min(one.length, two.length) - start &&
    same(one.at(-1 - end), two.at(-1 - end))
  ) {
    end++
  }
  const differing = [...one.slice(start, one.length - end), ...two.slice(start, two.length - end)]
  if (differing.length === 0) return null
  // `t` goes in as it is, so the stretch also takes in the token after a change; a lone addition
  // at 4 gives 4 to 4.
  return differing.reduce<BaseStretch>(
    ({ first, last }, { f, t }) => ({ first: Math.min(first, f), last: Math.max(last, t) }),
    { first: Number.POSITIVE_INFINITY, last: 0 },
  )
}

export function changesBetween(base: CutText, other: CutText, ties: Ties = 'pair'): Change[] {
  const runs = diffTokenRuns(base.keys, other.keys, {
    lineBreak: endsLine,
    lineKey: withOpenBox,
    patience: true,
    // The longer a line or word, the surer that it is the same one.
    weight: (key) => Math.max(1, key.length),
    ties,
  })
  // Spacing has to come before sliding: its runs limit how far a neighbour may move, so a slide
  // only passes tokens that are identical in both texts.
  return changesOf(placeRuns(withSpacing(runs, base, other), base, other), base, other)
}

/** A ticked checklist line is still the same line. The keys of its tokens hold no spaces. */
function withOpenBox(lineKeys: string): string {
  return lineKeys.replace(/^([-*+]|\d+[.)])\[[xX]\]/, '$1[]')
}

/** Adds the tokens that differ only in the spaces before them. */
function withSpacing(runs: Run[], base: CutText, other: CutText): Run[] {
  const found: { run: Run; fromDiff: boolean }[] = []
  const add = (run: Run, fromDiff: boolean) => {
    const last = found.at(-1)
    const touches = last?.run.aTo === run.aFrom && last.run.bTo === run.bFrom
    // A spacing run melts into whatever it touches, but two runs that both came from the diff stay
    // apart.
    if (last && touches && !(fromDiff && last.fromDiff)) {
      last.run.aTo = run.aTo
      last.run.bTo = run.bTo
      last.fromDiff ||= fromDiff
    } else {
      found.push({ run: { ...run }, fromDiff })
    }
  }
  let a = 0
  let b = 0
  const addSpacingUpTo = (end: number) => {
    // Between two runs the keys pair up one to one, so both indices can advance in step.
    for (; a < end; a++, b++) {
      if (base.tokens[a] === other.tokens[b]) continue
      add({ aFrom: a, aTo: a + 1, bFrom: b, bTo: b + 1 }, false)
    }
  }
  for (const run of runs) {
    addSpacingUpTo(run.aFrom)
    add(run, true)
    a = run.aTo
    b = run.bTo
  }
  addSpacingUpTo(base.tokens.length)
  return found.map(({ run }) => run)
}

/** Slides additions and removals along repeated tokens to where they cover whole lines. */
function placeRuns(runs: Run[], base: CutText, other: CutText): Run[] {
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
    // An addition moves within the other text and a removal within the base. The run before has
    // its final place already, while the one after still stands where the diff left it.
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
  // A run may move left when the token before it equals its last one, since the same text is then
  // covered: in x y x y, the run 2 to 4 can move to 0 to 2.
  while (from + left > least && tokens[from + left - 1] === tokens[to + left - 1]) left--
  let right = 0
  while (to + right < most && tokens[from + right] === tokens[to + right]) right++
  let best = right
  let bestScore = score(from + right, to + right)
  for (let by = right - 1; by >= left; by--) {
    const byScore = score(from + by, to + by)
    if (byScore <= bestScore) continue
    best = by
    bestScore = byScore
  }
  return best
}

/**
 * Scores 1 if the addition reads as whole lines, otherwise 0. When `- c` comes between `- a` and
 * `- b`, the added tokens can be `\n- c`, `- c\n` or ` c\n-`. The last scores 0 and the others 1,
 * so bestSlide, coming from the right, settles on `- c\n`.
 */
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

function changesOf(runs: Run[], base: CutText, other: CutText): Change[] {
  const changes: Change[] = []
  const isPure = (change: Change) => isAddition(change) || isRemoval(change)
  const isEmpty = ({ f, t, put }: Change) => f === t && put === ''
  for (const { aFrom, aTo, bFrom, bTo } of runs) {
    const change = trimmed(
      { f: aFrom, t: aTo, put: textBetween(other, bFrom, bTo), at: intAt(other.starts, bFrom) },
      base,
    )
    if (isEmpty(change)) continue
    const last = changes.at(-1)
    // Only a pure addition or removal joins a pure neighbour it touches, as when a removal next to
    // an addition becomes one replacement. The joined text is trimmed again, because it may now
    // begin or end with tokens that were removed.
    if (!last || last.t !== change.f || !isPure(last) || !isPure(change)) {
      changes.push(change)
      continue
    }
    changes.pop()
    const joined = trimmed(
      { f: last.f, t: change.t, put: last.put + change.put, at: last.at },
      base,
    )
    if (!isEmpty(joined)) changes.push(joined)
  }
  return changes
}

/** Leaves out the base tokens that the new text begins or ends with, unless a word grew from them. */
function trimmed({ f, t, put, at: offset }: Change, base: CutText): Change {
  let start = 0
  let end = put.length
  while (f < t) {
    const token = at(base.tokens, f)
    // The two units passed to `jams` are enough for any one code point. With ` cat` turned into `
    // cats`, the `s` would run on, so the whole word stays in the change.
    const next = start + token.length
    if (
      next > end ||
      !put.startsWith(token, start) ||
      jams(token, put.slice(next, Math.min(end, next + 2)))
    )
      break
    start = next
    f++
  }
  // What the first loop used up is out of reach here: for ` a a` turned into ` a`, the one ` a` is
  // spent at the front, and the second token remains as a removal.
  while (f < t) {
    const token = at(base.tokens, t - 1)
    const next = end - token.length
    if (
      next < start ||
      !put.startsWith(token, next) ||
      jams(put.slice(Math.max(start, next - 2), next), token)
    )
      break
    end = next
    t--
  }
  return { f, t, put: put.slice(start, end), at: offset + start }
}
