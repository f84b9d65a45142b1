import type * as Y from 'yjs'
import { isTickMark } from '../tasks/checklists/boxLine'
import { lineCharsOf } from '../tasks/checklists/lineChars'

/**
 * A checkbox with more than one mark, such as "[xx]" or "☑☑". The groups are the text before the marks, and the
 * marks.
 */
const DOUBLED_BOX =
  /^([ \t]*(?:(?:[-*•·+]|\d{1,3}[.)])[ \t]+)?\[?)((?<=\[)[ xX]{2,}(?=\](?:\s|$))|[☐☑]{2,})/gm

/**
 * Repairs checkboxes that two people ticked at the same time, each adding a mark. Only deletes surplus marks, because
 * a new mark could be doubled again.
 */
export function joinDoubledBoxes(text: Y.Text): void {
  const content = text.toString()
  const found = [...content.matchAll(DOUBLED_BOX)]
  // Stops before the slow part. This runs with every exchange, and hardly any note has doubled marks.
  if (found.length === 0) return
  const surplus: number[] = []
  const chars = lineCharsOf(text)
  for (const { index, 1: before = '', 2: marks = '' } of found) {
    const start = index + before.length
    const offsets = [...marks].map((_, offset) => start + offset)
    const writers = new Set(offsets.map((offset) => chars.idAt(offset)?.client))
    // If one person wrote several of the marks, that was intended.
    if (writers.size < offsets.length) continue
    const kept = offsets.find((offset) => isTickMark(content.charAt(offset))) ?? start
    surplus.push(...offsets.filter((offset) => offset !== kept))
  }
  for (const offset of surplus.toReversed()) text.delete(offset, 1)
}
