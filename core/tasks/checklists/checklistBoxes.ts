import type * as Y from 'yjs'
import type { BoxLine } from './boxLine'
import { parseChecklists } from './checklists'
import { type CharId, charKey, type LineChars, lineCharsOf, parseCharKey } from './lineChars'
import type { ChecklistBoxes } from './tickChecklistLines'

const BALLOT_BOX = /[☐☑]/
const BOX_MARK = /^[ xX☐☑]$/

/** A quick test that spares texts without boxes the rest of the work. */
export function couldHoldBox(text: string): boolean {
  return /\[[ xX]+\]/.test(text) || BALLOT_BOX.test(text)
}

/**
 * The character that a line is known by: the opening bracket, which stays when the box is
 * ticked, or the ballot box itself.
 */
export function boxCharOf(text: string, line: BoxLine, chars: LineChars): CharId | null {
  const isBallotBox = BALLOT_BOX.test(text.charAt(line.boxAt))
  return chars.idAt(isBallotBox ? line.boxAt : line.boxAt - 1)
}

export function checklistBoxesByChar(text: string, chars: LineChars): ChecklistBoxes {
  const boxes = new Map<string, number>()
  const lines = couldHoldBox(text) ? parseChecklists(text).flatMap((list) => list.lines) : []
  for (const line of lines) {
    const id = boxCharOf(text, line, chars)
    if (id) boxes.set(charKey(id), line.boxAt)
  }
  return Object.assign(boxes, {
    holds(key: string) {
      const id = parseCharKey(key)
      return id !== null && chars.holds(id)
    },
  })
}

/** Null when the text isn't the document's; ticks alone may differ. */
export function checklistBoxesByCharOf(text: string, documentText: Y.Text): ChecklistBoxes | null {
  const current = documentText.toString()
  if (!differsOnlyInTicks(text, current)) return null
  return checklistBoxesByChar(text, lineCharsOf(documentText))
}

function differsOnlyInTicks(text: string, other: string): boolean {
  if (text === other) return true
  if (text.length !== other.length) return false
  for (let offset = 0; offset < text.length; offset += 1) {
    const [mark, otherMark] = [text.charAt(offset), other.charAt(offset)]
    if (mark !== otherMark && !(BOX_MARK.test(mark) && BOX_MARK.test(otherMark))) return false
  }
  return true
}
