import * as Y from 'yjs'
import { itemText } from './itemText'
import { isLinesClientId } from './writerIds'

/** The marker of a list item, such as "2. " or "- [ ] ". */
export const ITEM_MARKER = /^(?:[-*+]|\d{1,9}[.)])[ \t]+(?:\[[ xX]\][ \t]+)?$/

const LINE_START = /^[ \t>]*$/

/**
 * If somebody joins or deletes a line while another person ticks it or their app gives it a new number, the tick or marker
 * ends up among the words. Deletes these leftovers. Nobody has typed them, because typed words have other client ids.
 *
 * `before` is the document's state vector before an update. Ticks in the update stay, because its device moves them to the
 * right line if theirs was moved (`writeInCopy.ts`), or deletes them.
 */
export function deleteLooseMarkers(text: Y.Text, before?: ReadonlyMap<number, number>): void {
  const loose: { at: number; length: number }[] = []
  let at = 0
  let isAtStart = true
  let last = ''
  for (let item = text._start; item; item = item.right) {
    if (item.deleted || !(item.content instanceof Y.ContentString)) continue
    const { str } = item.content
    const isMarker = ITEM_MARKER.test(str)
    const isByApp = isMarker
      ? isLinesClientId(item.id.client) && isWholeInsertion(text, item)
      : isTick(text, item)
    const isNew = before && item.id.clock >= (before.get(item.id.client) ?? 0)
    const isLoose = isByApp && (isMarker ? !isAtStart : !isNew && last !== '[')
    if (isLoose) loose.push({ at, length: str.length })
    last = str.slice(-1)
    const lineFrom = str.lastIndexOf('\n') + 1
    isAtStart = (isAtStart || lineFrom > 0) && LINE_START.test(str.slice(lineFrom))
    at += str.length
  }
  for (const { at: from, length } of loose.reverse()) text.delete(from, length)
}

/** Whether this is the "x" of a tick, not one that somebody has typed. */
export function isTick(text: Y.Text, item: Y.Item): boolean {
  return (
    /^x$/i.test(itemText(item)) && isLinesClientId(item.id.client) && isWholeInsertion(text, item)
  )
}

/** False for the rest of a longer text, such as the "x" in "2 x 4" after its spaces were deleted. */
function isWholeInsertion({ doc }: Y.Text, { id, origin, lastId }: Y.Item): boolean {
  const { client, clock } = id
  if (!doc || Y.compareIDs(origin, Y.createID(client, clock - 1))) return false
  const end = lastId.clock + 1
  if (end >= Y.getState(doc.store, client)) return true
  const next = Y.getItem(doc.store, Y.createID(client, end))
  return !(next instanceof Y.Item && Y.compareIDs(next.origin, lastId))
}
