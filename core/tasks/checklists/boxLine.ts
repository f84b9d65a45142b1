import { lineStartAt } from '../../values/wholeLines'
import { codeLinesOf } from './codeLines'
import { type LineWords, linesOf, type TextLine, trimmedWords } from './textLines'

/** A line that begins with a checkbox. `boxAt` is the offset of its mark, such as "x" in "[x]". */
export type BoxLine = Box & LineWords & { lineStart: number; lineEnd: number }

export type Box = { boxAt: number; ticked: boolean }

/** A checkbox, with its list marker if it has one. */
export const BOX_PATTERN = String.raw`(?:(?:[-*•·+]|\d{1,3}[.)])[^\S\n]+)?(?:\[[ xX]\]|[☐☑])`
const LINE_BOX = new RegExp(`^\\s*${BOX_PATTERN}`)
const TICKED_LINE =
  /^\s*(?:(?:[-*•·]|\d{1,3}[.)])\s+)?(?:\[x\]|[☑✓✔]|~~.+~~\s*$|(?:done|completed|finished)\b)/i

export function mayContainCheckbox(text: string): boolean {
  return /\[[ xX]+\]|[☐☑]/.test(text)
}

export function boxLinesOf(text: string): BoxLine[] {
  if (!mayContainCheckbox(text)) return []
  const code = codeLinesOf(text)
  return linesOf(text).flatMap((line) => (code.has(line.start) ? [] : (readBoxLine(line) ?? [])))
}

export function readBoxLine({ start, end, text }: TextLine): BoxLine | null {
  const found = lineBox(text, start)
  if (!found) return null
  const { after, boxAt, ticked } = found
  if (after !== '' && !/^\s/.test(after)) return null
  return {
    lineStart: start,
    lineEnd: end,
    boxAt,
    ticked,
    ...trimmedWords(after, end - after.length),
  }
}

export function isChecklistLine(text: string): boolean {
  return readBoxLine({ start: 0, end: text.length, text }) !== null
}

/** Whether the line reads as done: ticked, struck through, or beginning with a word such as "done". */
export function isTickedLine(text: string): boolean {
  return TICKED_LINE.test(text)
}

/** The checkbox right before the offset, with only white space in between. */
export function checklistBoxBefore(text: string, offset: number): Box | null {
  if (offset < 0 || offset > text.length) return null
  const start = lineStartAt(text, offset)
  const found = lineBox(text.slice(start, offset), start)
  return found && /^\s+$/.test(found.after) ? { boxAt: found.boxAt, ticked: found.ticked } : null
}

export function isTaskBoxAt(text: string, offset: number): boolean {
  return boxLinesOf(text).some(({ boxAt }) => boxAt === offset)
}

/** `ticks` maps the offset of each box's mark to whether the box should be ticked. */
export function setChecklistBoxes(text: string, ticks: ReadonlyMap<number, boolean>): string {
  let changed = ''
  let position = 0
  for (const [boxAt, ticked] of [...ticks].sort(([a], [b]) => a - b)) {
    changed += text.slice(position, boxAt) + markShowing(text.charAt(boxAt), ticked)
    position = boxAt + 1
  }
  return changed + text.slice(position)
}

export function isTickMark(mark: string): boolean {
  return mark === 'x' || mark === 'X' || mark === '☑'
}

export function markShowing(mark: string, ticked: boolean): string {
  if (mark === '☐' || mark === '☑') return ticked ? '☑' : '☐'
  if (mark === ' ') return ticked ? 'x' : ' '
  return isTickMark(mark) && !ticked ? ' ' : mark
}

function lineBox(line: string, lineStart: number): (Box & { after: string }) | null {
  const opening = LINE_BOX.exec(line)?.[0]
  if (!opening) return null
  const markAt = opening.endsWith(']') ? opening.length - 2 : opening.length - 1
  return {
    boxAt: lineStart + markAt,
    ticked: isTickMark(opening.charAt(markAt)),
    after: line.slice(opening.length),
  }
}
