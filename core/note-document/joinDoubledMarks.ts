import * as Y from 'yjs'
import { isTickMark } from '../tasks/checklists/boxLine'
import { type CharId, type LineChars, lineCharsOf } from '../tasks/checklists/lineChars'
import { isLinesClientId } from './writerIds'

/** A checkbox with more than one mark, such as "[xx]" or "☑☑". */
const DOUBLED_BOX =
  /^([ \t]*(?:(?:[-*•·+]|\d{1,3}[.)])[ \t]+)?\[?)((?<=\[)[ xX]{2,}(?=\](?:\s|$))|[☐☑]{2,})/gm
const START = String.raw`(?:[-*+]|\d{1,9}[.)])[ \t]+(?:\[[ xX]\][ \t]+)?|#{1,6}[ \t]+|>[ \t]?`
const FENCE = '(?:`{3,}|~{3,})'
/** Text, and then two marks that may come from two people, such as "- " and "- [ ] ". */
const MAYBE_DOUBLED = [
  new RegExp(String.raw`^([ \t]*)(${START})(${START})`, 'gm'),
  new RegExp(String.raw`^()(${FENCE}.*\n)(\2)`, 'gm'),
  new RegExp(String.raw`()(\n${FENCE})(\2)(?=\n|$)`, 'g'),
]

/**
 * If two people tick a line at the same time, or turn it into a list item, heading or code, each adds a mark. Deletes
 * the surplus ones. Never inserts a mark, because that could be doubled again.
 */
export function joinDoubledMarks(text: Y.Text): void {
  const content = text.toString()
  const boxes = [...content.matchAll(DOUBLED_BOX)]
  const starts = MAYBE_DOUBLED.flatMap((doubled) => [...content.matchAll(doubled)])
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
  { index, 1: before = '', 2: start = '', 3: next = '' }: RegExpExecArray,
  { doc, chars }: { doc: Y.Doc | null; chars: LineChars },
): Surplus[] {
  const at = index + before.length
  const marks = [
    { at, length: start.length },
    { at: at + start.length, length: next.length },
  ] as const
  const [first, second] = marks.map((mark) => beginningAt(doc, chars.idAt(mark.at)))
  // If one writer had seen the other's mark, it would be a neighbour of theirs.
  const isDoubled =
    first &&
    second &&
    Y.compareIDs(first.origin, second.origin) &&
    Y.compareIDs(first.rightOrigin, second.rightOrigin)
  if (!isDoubled) return []
  // Keeps the longer one, so that a checkbox wins over a bullet.
  const [text, mark, writer] =
    next.length > start.length ? [start, marks[0], first] : [next, marks[1], second]
  // A number that somebody has typed can have a meaning, such as a day.
  const isTyped = /^\d/.test(text) && start !== next && !isLinesClientId(writer.id.client)
  return isTyped ? [] : [mark]
}

/** The text that somebody inserted from this character on. */
function beginningAt(doc: Y.Doc | null, id: CharId | null): Y.Item | null {
  const item = doc && id && Y.getItem(doc.store, Y.createID(id.client, id.clock))
  return item instanceof Y.Item && item.id.clock === id?.clock ? item : null
}
