/*
 * Decides for changes of the wanted text whether they clash with the current text, are already in
 * it, or must be placed regardless. Moved copies are marked as forced first. Then clashing pairs
 * are gathered into groups, and each group is judged as a whole by comparing what both sides make
 * of the same stretch of base. Both change lists need to be in base order, since the pairing and
 * the rebuilding of text walk them forwards.
 */
import { at } from './at'
import { type Change, isAddition } from './changeList'
import { clashRule } from './clashRule'
import { textBetween } from './cutText'
import { groupsOf } from './groupsOf'
import { itemOf, lineCounts, linesIn } from './itemText'
import type { MergeTexts } from './mergeTexts'

/** Indices of the wanted text's changes. Those in no set can simply be placed. */
export type SortedChanges = {
  clashing: Set<number>
  /** The current text holds these already. */
  absorbed: Set<number>
  /** Placed even where the current text holds the same addition. */
  forced: Set<number>
}

export function sortChanges(texts: MergeTexts): SortedChanges {
  const { base, ours, theirs } = texts
  const isMovedCopy = movedCopyRule(texts)
  const sorted: SortedChanges = {
    clashing: new Set(),
    absorbed: new Set(),
    forced: new Set(theirs.flatMap((change, index) => (isMovedCopy(change) ? [index] : []))),
  }
  const { pairs, moved } = clashesIn(texts)
  for (const group of groupsOf(ours.length + theirs.length, pairs)) {
    const ourChanges = group.filter((member) => member < ours.length).map((i) => at(ours, i))
    const theirIndices = group.filter((m) => m >= ours.length).map((m) => m - ours.length)
    if (ourChanges.length === 0 || theirIndices.length === 0) continue
    const theirChanges = theirIndices.map((index) => at(theirs, index))
    const all = [...ourChanges, ...theirChanges]
    const from = all.reduce((least, { f }) => Math.min(least, f), base.tokens.length)
    const to = all.reduce((most, { t }) => Math.max(most, t), 0)
    // Applies one side's changes to the base from `from` to `to`, so differently cut changes
    // compare equal: with base tokens "a" and "b", replacing both by "xb" or only "a" by "x" gives
    // "xb" either way.
    const changedText = (changes: Change[]) => {
      let position = from
      let text = ''
      for (const { f, t, put } of changes) {
        text += textBetween(base, position, f) + put
        position = t
      }
      return text + textBetween(base, position, to)
    }
    // One moved member makes the whole group clash, even if both sides end up with equal text.
    const sameText =
      !group.some((member) => moved.has(member)) &&
      changedText(ourChanges) === changedText(theirChanges)
    for (const index of theirIndices) {
      if (!sameText) sorted.clashing.add(index)
      else if (!sorted.forced.has(index)) sorted.absorbed.add(index)
    }
  }
  return sorted
}

/** Pairs of clashing changes; the wanted text's are numbered after the current text's. */
function clashesIn(texts: MergeTexts): { pairs: [number, number][]; moved: Set<number> } {
  const { ours, theirs } = texts
  const collide = clashRule(texts)
  const pairs: [number, number][] = []
  const moved = new Set<number>()
  let first = 0
  theirs.forEach((their, index) => {
    // `first` never goes back, as a change of ours that ends before this one also ends before the
    // later ones. Changes that merely touch are still compared: ours ending at 5 meets theirs
    // starting at 5.
    while (first < ours.length && at(ours, first).t < their.f) first++
    for (let i = first; i < ours.length && at(ours, i).f <= their.t; i++) {
      const clash = collide(at(ours, i), their)
      if (clash === 'none') continue
      const pair: [number, number] = [i, ours.length + index]
      pairs.push(pair)
      if (clash === 'moved') for (const member of pair) moved.add(member)
    }
  })
  return { pairs, moved }
}

/**
 * An addition is a moved copy when a side added its line more often than the line became more
 * frequent: that side took a copy away elsewhere.
 */
function movedCopyRule({ base, current, wanted, ours, theirs }: MergeTexts) {
  const [inBase, inCurrent, inWanted] = [base.text, current, wanted].map(lineCounts)
  const byUs = addedLines(ours)
  const byThem = addedLines(theirs)
  const count = (counts: Map<string, number> | undefined, key: string) => counts?.get(key) ?? 0

  return (change: Change): boolean =>
    isAddition(change) &&
    linesIn(change.put).some((line) => {
      const key = itemOf(line)
      if (key === '') return false
      const ourGrowth = count(inCurrent, key) - count(inBase, key)
      const theirGrowth = count(inWanted, key) - count(inBase, key)
      // With one copy in the base, say we add a second and they move theirs: our growth is 1,
      // theirs 0 with 1 added, so it is a moved copy. If both sides moved it, both growths are 0
      // and it is not.
      return (
        ourGrowth !== theirGrowth &&
        (ourGrowth < count(byUs, key) || theirGrowth < count(byThem, key))
      )
    })
}

/**
 * Only pure additions count here; lines written by a replacement don't.
 */
function addedLines(changes: Change[]): Map<string, number> {
  const counts = new Map<string, number>()
  for (const { put } of changes.filter(isAddition)) {
    for (const [key, count] of lineCounts(put)) counts.set(key, (counts.get(key) ?? 0) + count)
  }
  return counts
}
