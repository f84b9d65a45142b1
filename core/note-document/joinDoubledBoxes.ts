import type * as Y from 'yjs'
import { isTickMark } from '../tasks/checklists/boxLine'
import { lineCharsOf } from '../tasks/checklists/lineChars'

/** A box with more than one mark, as "[xx]" or "☑☑": what stands before the marks, and the marks. */
const DOUBLED_BOX =
  /^([ \t]*(?:(?:[-*•·+]|\d{1,3}[.)])[ \t]+)?\[?)((?<=\[)[ xX]{2,}(?=\](?:\s|$))|[☐☑]{2,})/gm

/**
 * Two people who tick one box at once each put a mark in it. This only takes marks away: a new one
 * could meet somebody else's again.
 */
export function joinDoubledBoxes(text: Y.Text): void {
  const words = text.toString()
  const found = [...words.matchAll(DOUBLED_BOX)]
  // Every exchange asks, and hardly any note has one.
  if (found.length === 0) return
  const surplus: number[] = []
  const chars = lineCharsOf(text)
  for (const { index, 1: before = '', 2: marks = '' } of found) {
    const start = index + before.length
    const offsets = [...marks].map((_, offset) => start + offset)
    const writers = new Set(offsets.map((offset) => chars.idAt(offset)?.client))
    // What one person wrote is what they meant.
    if (writers.size < offsets.length) continue
    const kept = offsets.find((offset) => isTickMark(words.charAt(offset))) ?? start
    surplus.push(...offsets.filter((offset) => offset !== kept))
  }
  for (const offset of surplus.toReversed()) text.delete(offset, 1)
}
