import * as Y from 'yjs'
import { isLinesClientId } from './writerIds'

/** The marker of a list item, such as "2. " or "- [ ] ". */
export const ITEM_MARKER = /^(?:[-*+]|\d{1,9}[.)])[ \t]+(?:\[[ xX]\][ \t]+)?$/

const LINE_START = /^[ \t>]*$/

/**
 * If somebody joins or deletes a line while another person ticks it or their app gives it a new number, the tick or marker
 * ends up among the words. Deletes these leftovers. Nobody has typed them, because typed words have other client ids.
 */
export function deleteLooseMarkers(text: Y.Text): void {
  const loose: { at: number; length: number }[] = []
  let at = 0
  let isAtStart = true
  let before = ''
  for (let item = text._start; item; item = item.right) {
    if (item.deleted || !(item.content instanceof Y.ContentString)) continue
    const { str } = item.content
    const isLoose = ITEM_MARKER.test(str) ? !isAtStart : /^x$/i.test(str) && before !== '['
    if (isLoose && isLinesClientId(item.id.client)) loose.push({ at, length: str.length })
    before = str.slice(-1)
    const lineFrom = str.lastIndexOf('\n') + 1
    isAtStart = (isAtStart || lineFrom > 0) && LINE_START.test(str.slice(lineFrom))
    at += str.length
  }
  for (const { at: from, length } of loose.reverse()) text.delete(from, length)
}
