import * as Y from 'yjs'
import { isTickMark } from '../tasks/checklists/boxLine'
import { type LineChars, lineCharsOf } from '../tasks/checklists/lineChars'

/** A checkbox with more than one mark, such as "[xx]" or "☑☑". */
const DOUBLED_BOX =
  /^([ \t]*(?:(?:[-*•·+]|\d{1,3}[.)])[ \t]+)?\[?)((?<=\[)[ xX]{2,}(?=\](?:\s|$))|[☐☑]{2,})/gm
/** A line that begins with the same marker twice, such as "- [ ] - [ ] Milk". */
const DOUBLED_START =
  /^([ \t]*)((?:[-*+]|\d{1,9}[.)])[ \t]+(?:\[[ xX]\][ \t]+)?|#{1,6}[ \t]+|>[ \t]?)\2/gm

/**
 * If two people tick a line at the same time, or turn it into a list item or heading, each adds a mark. Deletes the
 * surplus ones. Never inserts a mark, because that could be doubled again.
 */
export function joinDoubledMarks(text: Y.Text): void {
  const content = text.toString()
  const boxes = [...content.matchAll(DOUBLED_BOX)]
  const starts = [...content.matchAll(DOUBLED_START)]
  // Stops before the slow part. This runs whenever a device sends text, and hardly any note has doubled marks.
  if (boxes.length === 0 && starts.length === 0) return
  const chars = lineCharsOf(text)
  const surplus = [
    ...boxes.flatMap((box) => surplusTicks(box, chars)),
    ...starts.flatMap((start) => surplusStart(start, { doc: text.doc, chars })),
  ]
  for (const { at, length } of surplus.toSorted((a, b) => b.at - a.at)) text.delete(at, length)
}

type Surplus = { at: number; length: number }

function surplusTicks(box: RegExpExecArray, chars: LineChars): Surplus[] {
  const { index, 1: before = '', 2: marks = '' } = box
  const start = index + before.length
  const offsets = [...marks].map((_, offset) => start + offset)
  const writers = new Set(offsets.map((offset) => chars.idAt(offset)?.client))
  // If one person wrote several of the marks, that was intended.
  if (writers.size < offsets.length) return []
  const kept = offsets.find((offset) => isTickMark(marks.charAt(offset - start))) ?? start
  return offsets.filter((offset) => offset !== kept).map((at) => ({ at, length: 1 }))
}

function surplusStart(
  { index, 1: indent = '', 2: start = '' }: RegExpExecArray,
  { doc, chars }: { doc: Y.Doc | null; chars: LineChars },
): Surplus[] {
  const first = index + indent.length
  const second = first + start.length
  const neighboursOf = (offset: number): string | null => {
    const id = chars.idAt(offset)
    return id && doc ? neighboursWhenWritten(doc, id) : null
  }
  const neighbours = neighboursOf(first)
  const isDoubled = neighbours !== null && neighbours === neighboursOf(second)
  return isDoubled ? [{ at: second, length: start.length }] : []
}

/**
 * The ids of the characters before and after a marker when it was typed. They are the same for two
 * markers only if neither writer had seen the other's marker.
 */
function neighboursWhenWritten(doc: Y.Doc, { client, clock }: { client: number; clock: number }) {
  const item = Y.getItem(doc.store, Y.createID(client, clock))
  if (!(item instanceof Y.Item) || item.id.clock !== clock) return null
  const { origin, rightOrigin } = item
  return JSON.stringify([origin, rightOrigin])
}
