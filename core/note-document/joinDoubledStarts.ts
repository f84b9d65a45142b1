import * as Y from 'yjs'
import { lineCharsOf } from '../tasks/checklists/lineChars'

/** A line with the same start twice, as "- [ ] - [ ] Milk": what stands before it, and the start. */
const DOUBLED_START =
  /^([ \t]*)((?:[-*+]|\d{1,9}[.)])[ \t]+(?:\[[ xX]\][ \t]+)?|#{1,6}[ \t]+|>[ \t]?)\2/gm

/** Two people who make an item or a heading of one line at once each put a start before its words. */
export function joinDoubledStarts(text: Y.Text): void {
  const found = [...text.toString().matchAll(DOUBLED_START)]
  if (found.length === 0) return
  const chars = lineCharsOf(text)
  const placeOf = (offset: number): string | null => {
    const id = chars.idAt(offset)
    return id && text.doc ? placeOfChar(text.doc, id) : null
  }
  for (const { index, 1: indent = '', 2: start = '' } of found.toReversed()) {
    const first = index + indent.length
    const second = first + start.length
    const place = placeOf(first)
    if (place !== null && place === placeOf(second)) text.delete(second, start.length)
  }
}

/** Between which characters it was written. Whoever knew of another one there wrote beside that. */
function placeOfChar(doc: Y.Doc, { client, clock }: { client: number; clock: number }) {
  const item = Y.getItem(doc.store, Y.createID(client, clock))
  if (!(item instanceof Y.Item) || item.id.clock !== clock) return null
  const { origin, rightOrigin } = item
  return JSON.stringify([origin, rightOrigin])
}
