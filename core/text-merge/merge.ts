import { type Reading, readChanges } from './changes/changeList'
import { cut, lineBoundsOf } from './changes/cutText'
import { linesWrong } from './checks/linesWrong'
import { type SideTexts, wrongWords } from './checks/wrongWords'
import { keepWhatDevicesWrote, type TextStretch } from './deviceText'
import { keepWhole, mergeAttempts, type Outcome } from './mergeAttempts'
import type { MergeTexts } from './mergeTexts'
import { DEFAULT_NOTICES, type Notices } from './placing/notices'
import { applyTextEdits, diffToEdits, type TextEdit } from './textEdits'

export type MergeResult = {
  /** Sorted edits of the current text that don't overlap. */
  edits: TextEdit[]
  /** How many changes of the wanted text were kept beside the current text. */
  keptBoth: number
  /** How many removals were not made because the current text had changed those words. */
  keptOther: number
  /** How much text a merge without a base left standing because a device wrote it. */
  heldBack: number
  /** Whether the current text differs from the base. */
  othersChanged: boolean
  /** Whether words came out wrong at first, so that more was kept beside. */
  fellBack: boolean
  /** Whether the whole wanted text was kept beside because its changes can't be told for sure. */
  ambiguous: boolean
  result: string
}

const UNTROUBLED = {
  keptBoth: 0,
  keptOther: 0,
  heldBack: 0,
  othersChanged: false,
  fellBack: false,
  ambiguous: false,
}

export type PrecomputedMerge = { base: string; wanted: string; theirs: TextEdit[] }

/** Works out the wanted changes ahead of a merge. */
export function precomputeMerge(base: string, wanted: string): PrecomputedMerge {
  const from = wellFormed(base)
  const to = wellFormed(wanted)
  return { base: from, wanted: to, theirs: diffToEdits(from, to) }
}

/**
 * Brings what `wanted` changed of `base` into the current text. What can't be placed for sure is
 * kept beside it under a notice.
 */
export function planMerge(
  baseText: string,
  current: string,
  wantedText: string,
  precomputed?: PrecomputedMerge,
  notices: Notices = DEFAULT_NOTICES,
): MergeResult {
  const base = wellFormed(baseText)
  const wanted = wellFormed(wantedText)
  if (wanted === base || wanted === current) {
    return { ...UNTROUBLED, edits: [], othersChanged: current !== base, result: current }
  }
  if (current === base) {
    const isReady = precomputed?.base === base && precomputed.wanted === wanted
    const edits = isReady ? precomputed.theirs : diffToEdits(base, wanted)
    return { ...UNTROUBLED, edits, result: applyTextEdits(current, edits) }
  }

  const cuts = { base: cut(base), current: cut(current), wanted: cut(wanted) }
  const ours = readChanges(cuts.base, cuts.current)
  const theirs = readChanges(cuts.base, cuts.wanted)
  const texts: MergeTexts = {
    base: cuts.base,
    lines: lineBoundsOf(cuts.base),
    current,
    ours: ours.changes,
    wanted,
    theirs: theirs.changes,
  }
  if (isUnsure(ours, theirs) || isUnsure(theirs, ours)) {
    return resultOf(keepWhole(texts, notices), { ambiguous: true })
  }
  const { outcome, fellBack } = bestAttempt(texts, cuts, notices)
  const keptAny = outcome.keptBoth + outcome.keptOther > 0
  const isWrong =
    outcome.body !== current && linesWrong({ base, current, wanted, merged: outcome.body, keptAny })
  return isWrong
    ? resultOf(keepWhole(texts, notices), { fellBack, ambiguous: true })
    : resultOf(outcome, { fellBack })
}

/** Whether one side can be read in two ways just where the other side changed something. */
function isUnsure({ unsure }: Reading, other: Reading): boolean {
  return unsure !== null && other.changes.some(({ f, t }) => f <= unsure.last && t >= unsure.first)
}

/** Tries again without the changes that made wrong words, then gives up on placing any. */
function bestAttempt(texts: MergeTexts, cuts: SideTexts, notices: Notices) {
  const attempt = mergeAttempts(texts, notices)
  const first = attempt()
  const wrong = wrongWords(first, cuts)
  if (wrong.length === 0) return { outcome: first, fellBack: false }

  const guilty = first.landed.filter((landed) =>
    wrong.some(({ from, to }) => landed.from <= to && landed.to >= from),
  )
  const second = guilty.length > 0 ? attempt(guilty.map(({ index }) => index)) : null
  const isRight = second !== null && wrongWords(second, cuts).length === 0
  return { outcome: isRight ? second : keepWhole(texts, notices), fellBack: true }
}

function resultOf(
  { edits, keptBoth, keptOther, result }: Outcome,
  troubles: Partial<MergeResult>,
): MergeResult {
  return { ...UNTROUBLED, othersChanged: true, edits, keptBoth, keptOther, result, ...troubles }
}

/** What a caller worked out for a merge without a base. */
export type PrecomputedEdits = { before: string; after: string; edits: TextEdit[] }

/** Merges when no base is known: words that a person's device wrote are never removed. */
export function planWithoutBase(
  current: string,
  wantedText: string,
  deviceStretches: readonly TextStretch[],
  precomputed?: PrecomputedEdits,
): MergeResult {
  const wanted = wellFormed(wantedText)
  if (wanted === current) return { ...UNTROUBLED, edits: [], result: current }
  const isReady = precomputed?.before === current && precomputed.after === wanted
  const plain = isReady ? precomputed.edits : diffToEdits(current, wanted)
  const edits = keepWhatDevicesWrote(plain, deviceStretches)
  const heldBack = removedLength(plain) - removedLength(edits)
  return { ...UNTROUBLED, edits, heldBack, result: applyTextEdits(current, edits) }
}

function removedLength(edits: readonly TextEdit[]): number {
  return edits.reduce((sum, { from, to }) => sum + to - from, 0)
}

/** Replaces surrogates without a partner, which no encoded text can hold. */
function wellFormed(text: string): string {
  return text.replace(/\p{Surrogate}/gu, '\ufffd')
}
