import * as Y from 'yjs'
import { lineCharsOf } from '../tasks/checklists/lineChars'

/**
 * A line that begins with the same marker twice, such as "- [ ] - [ ] Milk". The groups are the indentation and the
 * marker.
 */
const DOUBLED_START =
  /^([ \t]*)((?:[-*+]|\d{1,9}[.)])[ \t]+(?:\[[ xX]\][ \t]+)?|#{1,6}[ \t]+|>[ \t]?)\2/gm

/** Repairs lines that two people turned into a list item or heading at the same time, each adding a marker. */
export function joinDoubledStarts(text: Y.Text): void {
  const found = [...text.toString().matchAll(DOUBLED_START)]
  if (found.length === 0) return
  const chars = lineCharsOf(text)
  const neighboursOf = (offset: number): string | null => {
    const id = chars.idAt(offset)
    return id && text.doc ? neighboursWhenWritten(text.doc, id) : null
  }
  for (const { index, 1: indent = '', 2: start = '' } of found.toReversed()) {
    const first = index + indent.length
    const second = first + start.length
    const neighbours = neighboursOf(first)
    if (neighbours !== null && neighbours === neighboursOf(second))
      text.delete(second, start.length)
  }
}

/**
 * The neighbours of a character when it was written. A writer who had seen the other marker would have written next
 * to it.
 */
function neighboursWhenWritten(doc: Y.Doc, { client, clock }: { client: number; clock: number }) {
  const item = Y.getItem(doc.store, Y.createID(client, clock))
  if (!(item instanceof Y.Item) || item.id.clock !== clock) return null
  const { origin, rightOrigin } = item
  return JSON.stringify([origin, rightOrigin])
}
