import * as Y from 'yjs'
import { isCounted, linesOfText, listsBetween, numbersFromOne } from '../note-text/numberedLists'
import { type LineChars, lineCharsOf } from '../tasks/checklists/lineChars'
import type { TextEdit } from '../text-merge/textEdits'
import { ITEM_MARKER } from './deleteLooseMarkers'
import { isLinesClientId } from './writerIds'

const HAS_NUMBERS = /^[ \t>]*\d+[.)][ \t]/m

/**
 * If two people add items to the same list, each numbers the items below, and the merged list can be "1. 2. 3. 3. 5.".
 * Returns the edits that number such lists again. Numbers that somebody has typed can have a meaning, as in
 * "24. Dezember". If these don't count the items, the list is kept, unless the app has already numbered it.
 */
export function renumberMergedLists(body: Y.Text): TextEdit[] {
  const text = body.toString()
  if (!HAS_NUMBERS.test(text)) return []
  const lines = linesOfText(text)
  // Without a first item, the numbers may be days.
  const wrong = listsBetween(lines, 1, lines.lines).filter(
    (list) => !isCounted(list) && list.some(({ number }) => number === 1),
  )
  if (wrong.length === 0) return []
  const chars = lineCharsOf(body)
  return wrong.flatMap((list) => {
    const writers = list.map(({ at }) => writerOf(at, { doc: body.doc, chars }))
    const typed = list.filter((_, index) => writers[index] === 'person')
    const wasCounted =
      writers.includes('numbering') && typed.every(({ number }) => number <= list.length)
    return wasCounted || isCounted(typed) ? numbersFromOne(list) : []
  })
}

/** Who has written the number of an item. Enter and numbering write a marker without words. */
function writerOf(at: number, { doc, chars }: { doc: Y.Doc | null; chars: LineChars }) {
  const id = chars.idAt(at)
  const item = doc && id && Y.getItem(doc.store, Y.createID(id.client, id.clock))
  if (!item || !isLinesClientId(item.id.client) || !(item.content instanceof Y.ContentString))
    return 'person'
  const { str } = item.content
  if (!ITEM_MARKER.test(str.slice(id.clock - item.id.clock))) return 'person'
  return str.startsWith('\n') ? 'enter' : 'numbering'
}
