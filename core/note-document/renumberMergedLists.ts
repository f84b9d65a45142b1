import { lineStartOf } from '../note-text/lineStart'
import {
  isCounted,
  linesOfText,
  listsBetween,
  type NumberedItem,
  numbersFromOne,
} from '../note-text/numberedLists'
import { plainText } from '../note-text/plainText'
import type { TextEdit } from '../text-merge/textEdits'

const HAS_NUMBERS = /^[ \t>]*\d+[.)][ \t]/m

/** The texts of two people who hadn't seen what the other changed. */
export type Versions = {
  stored: string
  /** The device's text. Numbers and markers that the other person has replaced are missing. */
  sent: string
}

/**
 * If two people add items to the same list, each numbers the items below, and the merged list can be "1. 2. 3. 3. 44.".
 * Returns the edits that number such lists again. If a list didn't count its items before, its numbers have a meaning,
 * as in "24. Dezember", and are kept.
 */
export function renumberMergedLists(merged: string, { stored, sent }: Versions): TextEdit[] {
  if (!HAS_NUMBERS.test(merged)) return []
  const wrong = listsIn(merged).filter((list) => !isCounted(list))
  if (wrong.length === 0) return []
  const [storedLists, sentLists] = [listsIn(stored), listsIn(sent)]
  const sentLines = sent.split('\n').length
  return wrong.flatMap((list) => {
    const words = new Set(list.map(wordsOf).filter(Boolean))
    const isSame = (other: NumberedItem[]) => other.some((item) => words.has(wordsOf(item)))
    // The device may have counted items that others have deleted.
    const maxNumber = Math.max(sentLines, 2 * list.length)
    const isCounting =
      storedLists.some(isSame) &&
      storedLists.filter(isSame).every(isCounted) &&
      sentLists.filter(isSame).every((other) => other.every(({ number }) => number <= maxNumber))
    return isCounting ? numbersFromOne(list) : []
  })
}

function listsIn(text: string): NumberedItem[][] {
  const lines = linesOfText(text)
  return listsBetween(lines, 1, lines.lines)
}

const wordsOf = ({ line }: NumberedItem) =>
  plainText(line.text.slice(lineStartOf(line.text).length)).trim()
