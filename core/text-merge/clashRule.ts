/*
 * Decides whether one change of each side can both be applied. Two additions at one spot, changes
 * that merely touch, and changes that overlap take separate paths: the first two clash when their
 * texts would run together or one makes the other pointless, the last unless both sides just
 * remove. Before overlapping changes are judged, a lookup built once from the lines each side
 * wrote tells whether a line in the overlap was put back elsewhere. Line bounds and word counts
 * are positions in the base tokens, shared by all these checks.
 */
import { at, intAt } from './at'
import { addsWholeLines } from './changedLines'
import { type Change, isAddition, isRemoval } from './changeList'
import { endsLine, isWordPiece, jams, startsWithBreak, textBetween } from './cutText'
import { hasWord, itemOf, itemTokensOf, linesIn } from './itemText'
import { listUnder } from './lineItems'
import type { MergeTexts } from './mergeTexts'
import { goesFirst, separatorBetween } from './sameSpot'

/** "moved" is a clash over a line that the two sides put back in different places. */
type Clash = 'none' | 'clash' | 'moved'

/** Judges a change of each side whose base tokens overlap or touch. */
export function clashRule({ base, lines, ours, theirs }: MergeTexts) {
  const movedApart = movedApartRule({ base, lines, ours, theirs })
  // Entry i counts the words before token i, so the words in a range are the difference of two
  // entries; the extra entry lets a range end at the last token.
  const wordsBefore = new Int32Array(base.tokens.length + 1)
  base.keys.forEach((_, index) => {
    wordsBefore[index + 1] = intAt(wordsBefore, index) + Number(isWordPiece(base.keys, index))
  })
  const wordsIn = (from: number, to: number) => intAt(wordsBefore, to) - intAt(wordsBefore, from)

  return function collide(our: Change, their: Change): Clash {
    if (isAddition(our) && isAddition(their)) return additionsFuse(our, their) ? 'clash' : 'none'
    const from = Math.max(our.f, their.f)
    const to = Math.min(our.t, their.t)
    // An addition strictly inside the other side's range has an empty overlap too, but counts as
    // overlapping: 5..5 lies inside 3..8, while 3..5 and 5..8 only touch.
    const isInside = from === to && [our, their].some(({ f, t }) => f < from && from < t)
    if (from === to && !isInside) {
      // The second condition matters when our change is an addition at the end of their range: for
      // 5..5 and 3..5 theirs must be the left one.
      const [left, right] = our.t === from && our.f <= their.f ? [our, their] : [their, our]
      return touchingClash(left, right) ? 'clash' : 'none'
    }
    // Has to come before the next line, which would let two removals of a moved line pass.
    if (movedApart(from, to)) return 'moved'
    return isRemoval(our) && isRemoval(their) ? 'none' : 'clash'
  }

  function additionsFuse(our: Change, their: Change): boolean {
    if (our.put === their.put) return false
    const ourFirst = goesFirst(base, our.f, our.put, their.put)
    const [first, second] = ourFirst ? [our.put, their.put] : [their.put, our.put]
    return separatorBetween(base, our.f, first, second) === '' && jams(first, second)
  }

  function touchingClash(left: Change, right: Change): boolean {
    const spot = left.t
    // A removal leaves no text of its own, so the base token beside it becomes the neighbour.
    const before = left.put || textBetween(base, Math.max(0, left.f - 1), left.f)
    const after = right.put || textBetween(base, right.t, Math.min(right.t + 1, base.tokens.length))
    if (jams(before, after)) return true
    const losesBreak = [left, right].some((change) => linesJoinIn(change))
    // A change that removed a line's end must not leave text of both sides on one line, unless one
    // of the two texts brings a break.
    if (losesBreak && before && after && !endsLine(before) && !startsWithBreak(after)) return true
    if (isAddition(left)) return overwritesLineOf(right, left)
    if (isAddition(right)) return overwritesLineOf(left, right)
    const bothReplace = !isRemoval(left) && !isRemoval(right)
    // The count is 2 when the tokens on both sides of the spot are words, so each side replaced
    // one of two adjoining words.
    return bothReplace && wordsIn(spot - 1, spot + 1) === 2
  }

  function linesJoinIn({ f, t }: Change): boolean {
    return f < t && intAt(lines.to, f) < t
  }

  /** Words typed into a line mean little once the other side has replaced all its words. */
  function overwritesLineOf(change: Change, addition: Change): boolean {
    const spot = addition.f
    if (addsWholeLines(base, addition)) return false
    const lineFrom = intAt(lines.from, spot)
    const lineTo = intAt(lines.to, spot)
    const words = wordsIn(lineFrom, lineTo)
    const from = Math.max(change.f, lineFrom)
    const to = Math.min(change.t, lineTo)
    // The change is cut to the addition's line before counting: replacing 4 of 4 words there
    // clashes, 3 of 4 does not, and a line without words has nothing to overwrite.
    return words > 0 && from < to && wordsIn(from, to) === words
  }
}

type ChangedBase = Pick<MergeTexts, 'base' | 'lines' | 'ours' | 'theirs'>

/**
 * Whether a line among the base tokens was put back elsewhere, but not by both sides alike.
 * Letting both removals pass would then leave the line twice or not at all.
 */
function movedApartRule({ base, lines, ours, theirs }: ChangedBase) {
  const ourPuts = putLinesOf(ours)
  const theirPuts = putLinesOf(theirs)
  const answers = new Map<number, boolean>()

  const isMovedApart = (lineFrom: number) => {
    const known = answers.get(lineFrom)
    if (known !== undefined) return known
    const item = itemOf(textBetween(base, lineFrom, intAt(lines.to, lineFrom)))
    const byUs = changesPutting(item, ourPuts)
    const byThem = changesPutting(item, theirPuts)
    const alike =
      byUs.length === byThem.length &&
      byUs.every((change, i) => isSameChange(change, at(byThem, i)))
    answers.set(lineFrom, !alike)
    return !alike
  }

  return (from: number, to: number): boolean => {
    let lineFrom = intAt(lines.from, from)
    // Runs at least once, so that an empty overlap, as with an addition inside a removal, still
    // has its line looked up.
    do {
      if (isMovedApart(lineFrom)) return true
      lineFrom = intAt(lines.to, lineFrom) + 1
    } while (lineFrom < to)
    return false
  }
}

function isSameChange(a: Change, b: Change): boolean {
  return a.f === b.f && a.t === b.t && a.put === b.put
}

type PutLine = { item: string; change: Change }

/** The lines that a side wrote, under each of their tokens. */
function putLinesOf(changes: Change[]): Map<string, PutLine[]> {
  const putLines = new Map<string, PutLine[]>()
  for (const change of changes) {
    for (const line of linesIn(change.put)) {
      const tokens = itemTokensOf(line)
      // The outer spaces make a later search match whole tokens: " red car " is not found in " red
      // cars ".
      const putLine = { item: ` ${tokens.join(' ')} `, change }
      for (const token of new Set(tokens)) {
        listUnder(putLines, token, putLine)
      }
    }
  }
  return putLines
}

function changesPutting(item: string, putLines: Map<string, PutLine[]>): Change[] {
  const tokens = itemTokensOf(item)
  // Lines without words count as written by no change on either side, and so as not moved. The
  // check also keeps the reduce below from meeting an empty list.
  if (!tokens.some(hasWord)) return []
  // A line holding all the tokens is listed under each of them, so searching the shortest list is
  // enough.
  const fewest = tokens
    .map((token) => putLines.get(token) ?? [])
    .reduce((a, b) => (b.length < a.length ? b : a))
  const words = ` ${tokens.join(' ')} `
  return [...new Set(fewest.filter((line) => line.item.includes(words)).map((line) => line.change))]
}
