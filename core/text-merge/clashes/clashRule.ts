import { intAt } from '../at'
import { addsWholeLines } from '../changes/changedLines'
import { type Change, isAddition, isRemoval, isRenumbering } from '../changes/changeList'
import { endsLine, jams, startsWithBreak, textBetween } from '../changes/cutText'
import { isWordAt } from '../changes/itemText'
import type { MergeTexts } from '../mergeTexts'
import { sideBySide } from '../placing/sideBySide'
import { movedApartRule } from './movedApartRule'

/**
 * "moved" is a clash over a line that the two sides put back in different places. "renumbered"
 * means that the wanted change only gives a list item a number, which can be left out.
 */
type Clash = 'none' | 'clash' | 'moved' | 'renumbered'

/** Judges a change of each side whose base tokens overlap or touch. */
export function clashRule(texts: MergeTexts) {
  const { base, lines } = texts
  const isMovedApart = movedApartRule(texts)
  const wordsBefore = new Int32Array(base.tokens.length + 1)
  base.keys.forEach((_, index) => {
    wordsBefore[index + 1] = intAt(wordsBefore, index) + Number(isWordAt(base.keys, index))
  })
  const wordsIn = (from: number, to: number) => intAt(wordsBefore, to) - intAt(wordsBefore, from)

  return function collide(our: Change, their: Change): Clash {
    if (isAddition(our) && isAddition(their)) {
      const isSame = our.put === their.put
      return !isSame && sideBySide(base, our.f, our.put, their.put).fuse ? 'clash' : 'none'
    }
    const from = Math.max(our.f, their.f)
    const to = Math.min(our.t, their.t)
    const isInside = from === to && [our, their].some(({ f, t }) => f < from && from < t)
    if (from === to && !isInside) {
      const [left, right] = our.t === from && our.f <= their.f ? [our, their] : [their, our]
      return touchingClash(left, right) ? 'clash' : 'none'
    }
    if (isRenumbering(their, base)) return 'renumbered'
    if (isRenumbering(our, base) && our.t < their.t) return 'none'
    if (isMovedApart(from, to)) return 'moved'
    return isRemoval(our) && isRemoval(their) ? 'none' : 'clash'
  }

  function touchingClash(left: Change, right: Change): boolean {
    const spot = left.t
    const before = left.put || textBetween(base, Math.max(0, left.f - 1), left.f)
    const after = right.put || textBetween(base, right.t, Math.min(right.t + 1, base.tokens.length))
    if (jams(before, after) && !isMarkBeforeWord(left)) return true
    const losesBreak = [left, right].some((change) => linesJoinIn(change))
    if (losesBreak && before && after && !endsLine(before) && !startsWithBreak(after)) return true
    if (overwritesLineOf(right, left) || overwritesLineOf(left, right)) return true
    const bothReplace = [left, right].every((change) => !isAddition(change) && !isRemoval(change))
    return bothReplace && wordsIn(spot - 1, spot + 1) === 2
  }

  /** A mark typed right before a word, as for bold text, fits the word that replaces it too. */
  function isMarkBeforeWord(change: Change): boolean {
    const isMark = /^[\p{P}\p{S}]+$/u.test(change.put)
    return isAddition(change) && isMark && jams(change.put, base.tokens[change.f] ?? '')
  }

  function isTicking({ f, t, put }: Change): boolean {
    const box = textBetween(base, f, t) + put
    return /^[\s[\]xX]+$/.test(box) && box.includes(']')
  }

  function linesJoinIn({ f, t }: Change): boolean {
    return f < t && intAt(lines.to, f) < t
  }

  /** A tick, or words typed into a line, mean little once the other side has replaced its words. */
  function overwritesLineOf(change: Change, detail: Change): boolean {
    if (addsWholeLines(base, detail) || !(isAddition(detail) || isTicking(detail))) return false
    const lineFrom = intAt(lines.from, detail.f)
    const lineTo = intAt(lines.to, detail.f)
    const words = wordsIn(lineFrom, lineTo)
    const from = Math.max(change.f, lineFrom)
    const to = Math.min(change.t, lineTo)
    return words > 0 && from < to && wordsIn(from, to) === words
  }
}
