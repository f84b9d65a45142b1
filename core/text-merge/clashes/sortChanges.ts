/*
 * Sorts the wanted text's changes by how they get along with the current text's. Clashing pairs
 * are gathered first and joined into groups, since one change may clash with several. A group in
 * which both sides lead to the same text is absorbed, any other group clashes as a whole. Within
 * the pairs and groups both sides share one numbering, with the wanted text's changes after the
 * current text's, and the results are turned back into plain indices.
 */
import { at } from '../at'
import { type Change, isAddition } from '../changes/changeList'
import { type CutText, textBetween } from '../changes/cutText'
import { itemOf, lineCounts, linesIn } from '../changes/itemText'
import type { MergeTexts } from '../mergeTexts'
import { clashesInMovedLines } from './clashesInMovedLines'
import { clashRule } from './clashRule'
import { groupsOf } from './groupsOf'

/** Indices of the wanted text's changes. Those in no set can simply be placed. */
type SortedChanges = {
  clashing: Set<number>
  /** The current text holds these already. */
  absorbed: Set<number>
  /** Placed even where the current text holds the same addition. */
  forced: Set<number>
}

export function sortChanges(texts: MergeTexts): SortedChanges {
  const { base, ours, theirs } = texts
  const { pairs, moved, renumbered } = clashesIn(texts)
  const isMovedCopy = movedCopyRule(texts)
  const sorted: SortedChanges = {
    clashing: new Set(),
    absorbed: renumbered,
    forced: new Set(theirs.flatMap((change, index) => (isMovedCopy(change) ? [index] : []))),
  }
  for (const group of groupsOf(ours.length + theirs.length, pairs)) {
    const ourIndices = group.filter((member) => member < ours.length)
    const theirIndices = group.filter((m) => m >= ours.length).map((m) => m - ours.length)
    // A change in no pair forms a group of its own and needs no decision here.
    if (ourIndices.length === 0 || theirIndices.length === 0) continue
    const isAgreed =
      !group.some((member) => moved.has(member)) &&
      leadToSameText(
        base,
        ourIndices.map((index) => at(ours, index)),
        theirIndices.map((index) => at(theirs, index)),
      )
    for (const index of theirIndices) {
      if (!isAgreed) sorted.clashing.add(index)
      else if (!sorted.forced.has(index)) sorted.absorbed.add(index)
    }
  }
  return sorted
}

/** Pairs of clashing changes; the wanted text's are numbered after the current text's. */
function clashesIn(texts: MergeTexts) {
  const { ours, theirs } = texts
  const collide = clashRule(texts)
  const pairs: [number, number][] = []
  const moved = new Set<number>()
  const renumbered = new Set<number>()
  let first = 0
  theirs.forEach((their, index) => {
    // Both lists must be in base order: a change that ends before this one also ends before the
    // later ones, so first need not go back. Changes that just touch are kept.
    while (first < ours.length && at(ours, first).t < their.f) first++
    for (let i = first; i < ours.length && at(ours, i).f <= their.t; i++) {
      const clash = collide(at(ours, i), their)
      const pair: [number, number] = [i, ours.length + index]
      if (clash === 'renumbered') renumbered.add(index)
      if (clash === 'moved') for (const member of pair) moved.add(member)
      if (clash === 'moved' || clash === 'clash') pairs.push(pair)
    }
  })
  for (const [first = 0, ...rest] of clashesInMovedLines(texts)) {
    // Linking each member to the first is enough, as grouping follows pairs through others: 2, 5,
    // 7 gives 2,5 and 2,7.
    for (const member of rest) pairs.push([first, member])
  }
  return { pairs, moved, renumbered }
}

function leadToSameText(base: CutText, ours: Change[], theirs: Change[]): boolean {
  const all = [...ours, ...theirs]
  const from = all.reduce((least, { f }) => Math.min(least, f), base.tokens.length)
  const to = all.reduce((most, { t }) => Math.max(most, t), 0)
  // Applies one side's changes, which must be in order, to the span that both sides cover.
  // Replacing 3..5 with x thus equals replacing 3..4 with x and removing 4..5.
  const textAfter = (changes: Change[]) => {
    let position = from
    let text = ''
    for (const { f, t, put } of changes) {
      text += textBetween(base, position, f) + put
      position = t
    }
    return text + textBetween(base, position, to)
  }
  return textAfter(ours) === textAfter(theirs)
}

/**
 * An addition is a moved copy when a side added its line more often than the line became more
 * frequent: that side took a copy away elsewhere.
 */
function movedCopyRule({ base, current, wanted, ours, theirs }: MergeTexts) {
  const inBase = lineCounts(base.text)
  const sides = [
    { inText: lineCounts(current), added: addedLines(ours) },
    { inText: lineCounts(wanted), added: addedLines(theirs) },
  ]
  return (change: Change): boolean =>
    isAddition(change) &&
    linesIn(change.put).some((line) => {
      const key = itemOf(line)
      if (key === '') return false
      const growth = sides.map(({ inText }) => (inText.get(key) ?? 0) - (inBase.get(key) ?? 0))
      const isMoved = sides.some(({ added }, side) => at(growth, side) < (added.get(key) ?? 0))
      // If a side moved a line, it added 1 with a growth of 0. When the other side added a real
      // copy, its growth is 1, so the two additions are not the same edit and both are needed.
      return growth[0] !== growth[1] && isMoved
    })
}

function addedLines(changes: Change[]): Map<string, number> {
  const counts = new Map<string, number>()
  for (const { put } of changes.filter(isAddition)) {
    for (const [key, count] of lineCounts(put)) counts.set(key, (counts.get(key) ?? 0) + count)
  }
  return counts
}
