import type * as Y from 'yjs'
import type { BoxLine } from './boxLine'
import { parseChecklists } from './checklists'
import { charKeyAt, type LineChars, lineCharsOf, parseCharKey } from './lineChars'
import type { ChecklistBoxes } from './tickChecklistLines'

const BALLOT_BOX = /[☐☑]/
const BOX_MARK = /^[ xX☐☑]$/

/**
 * The key of the character that identifies a line: the opening bracket, which stays the same when the box is ticked,
 * or the ☐ character.
 */
export function boxKeyOf(text: string, line: BoxLine, chars: LineChars): string | null {
  const isBallotBox = BALLOT_BOX.test(text.charAt(line.boxAt))
  return charKeyAt(chars, isBallotBox ? line.boxAt : line.boxAt - 1)
}

export function checklistBoxesByChar(text: string, chars: LineChars): ChecklistBoxes {
  const boxes = new Map<string, number>()
  for (const line of parseChecklists(text).flatMap((list) => list.lines)) {
    const key = boxKeyOf(text, line, chars)
    if (key !== null) boxes.set(key, line.boxAt)
  }
  return Object.assign(boxes, {
    holds(key: string) {
      const id = parseCharKey(key)
      return id !== null && chars.holds(id)
    },
  })
}

/** Null if the text and the document differ in more than ticks. */
export function checklistBoxesByCharOf(text: string, documentText: Y.Text): ChecklistBoxes | null {
  const current = documentText.toString()
  if (!differsOnlyInTicks(text, current)) return null
  return checklistBoxesByChar(text, lineCharsOf(documentText))
}

export function differsOnlyInTicks(text: string, other: string): boolean {
  if (text === other) return true
  if (text.length !== other.length) return false
  for (let offset = 0; offset < text.length; offset += 1) {
    const [mark, otherMark] = [text.charAt(offset), other.charAt(offset)]
    if (mark !== otherMark && !(BOX_MARK.test(mark) && BOX_MARK.test(otherMark))) return false
  }
  return true
}
