import * as Y from 'yjs'
import type { TextEdit } from '../text-merge/textEdits'
import { itemText } from './itemText'

const WORD_END = /[\p{L}\p{N}]$/u
const WORD_START = /^[\p{L}\p{N}]/u

/**
 * If two people, unaware of each other, correct the same words, the merged text has both corrections. Returns the edits that
 * separate them with a space. Otherwise, "2 eggs" could become "34 eggs".
 *
 * If both have written the same text, or deleted the same words and undone that, the edits delete the second one. Whole lines
 * are kept, because both may have added the same line on purpose.
 *
 * `before` is the document's state vector before an update. Only looks at text from the update. Otherwise, deleting the end
 * of "very very good" later would also delete a "very".
 */
export function mergeCorrections(text: Y.Text, before: ReadonlyMap<number, number>): TextEdit[] {
  const isNew = ({ lastId }: Y.Item) => lastId.clock >= (before.get(lastId.client) ?? 0)
  const edits: TextEdit[] = []
  let at = 0
  for (let item = text._start; item; item = item.right) {
    if (item.deleted) continue
    const { left, length } = item
    if (left && (isNew(left) || isNew(item)) && isSamePlace(left, item)) {
      const corrected = lengthCorrected(text, item)
      const [first, second] = [itemText(left), itemText(item)]
      if (first === second && isWord(first) && length <= corrected) {
        edits.push({ from: at, to: at + length, insert: '' })
      } else if (corrected > 0 && WORD_END.test(first) && WORD_START.test(second)) {
        edits.push({ from: at, to: at, insert: ' ' })
      }
    }
    at += length
  }
  return edits
}

/** Markers such as "**" are repaired in pairs. */
const isWord = (words: string) => !words.includes('\n') && /[\p{L}\p{N}]/u.test(words)

function isSamePlace(a: Y.Item, b: Y.Item): boolean {
  return (
    !a.deleted &&
    a.id.client !== b.id.client &&
    Y.compareIDs(a.origin, b.origin) &&
    Y.compareIDs(a.rightOrigin, b.rightOrigin)
  )
}

/** Corrections and "Undo" insert text right before what was deleted. */
function lengthCorrected({ doc }: Y.Text, { rightOrigin }: Y.Item): number {
  const next = doc && rightOrigin && Y.getItem(doc.store, rightOrigin)
  return next?.deleted ? next.length : 0
}
