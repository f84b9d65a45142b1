import type { TextInsert } from '@fendles/core/tasks/checklists/checkboxInserts'
import { type CharId, lineCharsOf } from '@fendles/core/tasks/checklists/lineChars'
import * as Y from 'yjs'

/**
 * Text that the app inserted into a note, such as a checkbox. Found again by the id of its first character, even
 * after edits around it.
 */
export type BoxMark = CharId & { text: string }

/** The inserts must be sorted, with offsets into the current text. */
export function insertBoxMarks(body: Y.Text, inserts: readonly TextInsert[]): BoxMark[] {
  // Start at the end, so that no insert moves the position of the next.
  for (const { at, text } of inserts.toReversed()) body.insert(at, text)
  const chars = lineCharsOf(body)
  let moved = 0
  return inserts.map(({ at, text }) => {
    const id = chars.idAt(at + moved)
    if (!id) throw new Error('The box mark could not be placed.')
    moved += text.length
    return { ...id, text }
  })
}

/** Removes inserted text, unless the person has edited it. Ticking a box doesn't count as an edit. */
export function removeBoxMarks(body: Y.Text, marks: readonly BoxMark[]): void {
  const content = body.toString()
  const ranges = marks.flatMap((mark) => {
    const at = liveIndex(body, mark)
    const found = content.slice(at, at + mark.text.length)
    return at >= 0 && unticked(found) === mark.text ? { at, length: mark.text.length } : []
  })
  for (const { at, length } of ranges.sort((a, b) => b.at - a.at)) body.delete(at, length)
}

function unticked(box: string): string {
  return box.replace(/\[[xX]\]/, '[ ]')
}

/** Returns -1 if the mark's first character was deleted. */
function liveIndex(body: Y.Text, { client, clock }: BoxMark): number {
  if (!body.doc) return -1
  const position = new Y.RelativePosition(null, null, Y.createID(client, clock))
  const absolute = Y.createAbsolutePositionFromRelativePosition(position, body.doc)
  if (absolute?.type !== body) return -1
  const found = lineCharsOf(body).idAt(absolute.index)
  return found?.client === client && found.clock === clock ? absolute.index : -1
}
