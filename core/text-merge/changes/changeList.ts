import { at, intAt } from '../at'
import type { Ties } from '../diff/likeness'
import { isListNumber } from '../diff/listMark'
import type { Run } from '../diff/runDiff'
import { diffTokenRuns } from '../diff/tokenRuns'
import { type CutText, endsLine, jams, textBetween } from './cutText'
import { slideRuns } from './slideRuns'

/** The base tokens from `f` to `t` gave way to `put`, which stands at offset `at` of the other text. */
export type Change = { f: number; t: number; put: string; at: number }

export function isAddition({ f, t }: Change): boolean {
  return f === t
}

export function isRemoval({ f, t, put }: Change): boolean {
  return f < t && put === ''
}

export function isSameChange(a: Change, b: Change): boolean {
  return a.f === b.f && a.t === b.t && a.put === b.put
}

/** Whether only the number of a list item changed, as when an item came or went above it. */
export function isRenumbering({ f, t, put }: Change, base: CutText): boolean {
  return t === f + 1 && isListNumber(base.keys, f) && /^\s*\d+$/.test(put)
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
  const shorter = Math.min(one.length, two.length)
  let start = 0
  while (start < shorter && isSameChange(at(one, start), at(two, start))) start++
  let end = 0
  while (
    end < shorter - start &&
    isSameChange(at(one, one.length - 1 - end), at(two, two.length - 1 - end))
  ) {
    end++
  }
  const differing = [...one.slice(start, one.length - end), ...two.slice(start, two.length - end)]
  if (differing.length === 0) return null
  return differing.reduce<BaseStretch>(
    ({ first, last }, { f, t }) => ({ first: Math.min(first, f), last: Math.max(last, t) }),
    { first: Number.POSITIVE_INFINITY, last: 0 },
  )
}

export function changesBetween(base: CutText, other: CutText, ties: Ties = 'pair'): Change[] {
  const runs = diffTokenRuns(base.keys, other.keys, {
    lineBreak: endsLine,
    lineKey: lineKeyOf,
    patience: true,
    // The longer a line or word, the surer that it is the same one.
    weight: (key) => Math.max(1, key.length),
    ties,
  })
  return changesOf(slideRuns(withSpacing(runs, base, other), base, other), base, other)
}

/** Ticking a line or numbering it anew leaves it the same line. Its keys hold no spaces. */
function lineKeyOf(lineKeys: string): string {
  return lineKeys.replace(/^\d+([.)])/, '1$1').replace(/^([-*+]|1[.)])\[[xX]\]/, '$1[]')
}

/** Adds the tokens that differ only in the spaces before them. */
function withSpacing(runs: Run[], base: CutText, other: CutText): Run[] {
  const found: { run: Run; fromDiff: boolean }[] = []
  const add = (run: Run, fromDiff: boolean) => {
    const last = found.at(-1)
    const touches = last?.run.aTo === run.aFrom && last.run.bTo === run.bFrom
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
