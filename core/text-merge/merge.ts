import { type Reading, readChanges } from './changeList'
import { cut, lineBoundsOf } from './cutText'
import { keepWhatDevicesWrote, type TextStretch } from './deviceText'
import { DEFAULT_NOTICES, keepBothWhole, type Notices } from './keptBeside'
import { linesWrong } from './lineCountCheck'
import { Merge, type Outcome } from './mergeAttempt'
import { applyTextEdits, diffToEdits, type TextEdit } from './textEdits'
import { wellFormed } from './wellFormed'
import { type BodyStretch, doubledWords, type SideTexts, unknownWords } from './wordChecks'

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
  const merged = { ...UNTROUBLED, othersChanged: true }
  if (isUnsure(ours, theirs) || isUnsure(theirs, ours)) {
    const edits = keepBothWhole(current, wanted, notices.both)
    const result = applyTextEdits(current, edits)
    return { ...merged, edits, keptBoth: 1, ambiguous: true, result }
  }

  const merge = new Merge({
    base: cuts.base,
    lines: lineBoundsOf(cuts.base),
    current,
    ours: ours.changes,
    wanted,
    theirs: theirs.changes,
    notices,
  })
  const { outcome, fellBack } = bestAttempt(merge, (attempt) => wrongWords(attempt, cuts))
  const { body } = outcome
  const keptAny = outcome.keptBoth + outcome.keptOther > 0
  const isWrong = body !== current && linesWrong({ base, current, wanted, merged: body, keptAny })
  const { edits, keptBoth, keptOther, result } = isWrong ? merge.keepWhole() : outcome
  return { ...merged, edits, keptBoth, keptOther, fellBack, ambiguous: isWrong, result }
}

const UNTROUBLED = {
  keptBoth: 0,
  keptOther: 0,
  heldBack: 0,
  othersChanged: false,
  fellBack: false,
  ambiguous: false,
}

/** Whether one side can be read in two ways just where the other side changed something. */
function isUnsure({ unsure }: Reading, other: Reading): boolean {
  return unsure !== null && other.changes.some(({ f, t }) => f <= unsure.last && t >= unsure.first)
}

/** Tries again without the changes that made wrong words, then gives up on placing any. */
function bestAttempt(merge: Merge, wrongWordsIn: (outcome: Outcome) => BodyStretch[]) {
  const first = merge.attempt()
  const wrong = wrongWordsIn(first)
  if (wrong.length === 0) return { outcome: first, fellBack: false }

  const guilty = first.landed.filter((landed) =>
    wrong.some(({ from, to }) => landed.from <= to && landed.to >= from),
  )
  const second = guilty.length > 0 ? merge.attempt(guilty.map(({ index }) => index)) : null
  const isRight = second !== null && wrongWordsIn(second).length === 0
  return { outcome: isRight ? second : merge.keepWhole(), fellBack: true }
}

function wrongWords({ body, keptBoth, keptOther }: Outcome, cuts: SideTexts): BodyStretch[] {
  if (body === cuts.current.text) return []
  const unknown = unknownWords(body, cuts)
  return unknown.length > 0 || keptBoth + keptOther === 0 ? unknown : doubledWords(body, cuts)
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
