import * as Y from 'yjs'
import type { TextEdit } from '../text-merge/textEdits'
import { itemText } from './itemText'

const WORD_END = /[\p{L}\p{N}]$/u
const WORD_START = /^[\p{L}\p{N}]/u

type StateVector = ReadonlyMap<number, number>
type DeleteSet = ReturnType<typeof Y.createDeleteSet>

/** What shows who has written or deleted a text: the sender of an update, or others before it arrived. */
export type Knowledge = {
  /** The document's state vector before the update. */
  before: StateVector
  /** What the sender had seen. */
  seen: StateVector
  deletions: { before: DeleteSet; sent: DeleteSet }
}

/**
 * If two people, unaware of each other, correct the same words, the merged text has both corrections. Returns the edits that
 * separate them with a space. Otherwise, "2 eggs" could become "34 eggs".
 *
 * If both have written the same text, or deleted the same words and undone that, the edits delete the second one. Whole lines
 * are kept, because both may have added the same line on purpose.
 */
export function mergeCorrections(text: Y.Text, { before, seen, deletions }: Knowledge): TextEdit[] {
  /** Whose text it is. Null if both people know it, and for the server's repairs. */
  const writerOf = ({ client, clock }: Y.ID): 'sender' | 'others' | null => {
    const isOld = clock < (before.get(client) ?? 0)
    const isSeen = clock < (seen.get(client) ?? 0)
    if (isOld === isSeen) return null
    return isSeen ? 'sender' : 'others'
  }
  const edits: TextEdit[] = []
  let at = 0
  /** The text before, if only one of them knows it. */
  let last: Y.Item | null = null
  for (let item = text._start; item; item = item.right) {
    const writer = writerOf(item.id)
    if (item.deleted) {
      // Text behind deleted words that both knew corrects other words.
      if (!writer) last = null
      continue
    }
    const { length } = item
    if (last && writer && writer !== writerOf(last.lastId)) {
      const corrected = lengthCorrected(text, item)
      const isByBoth = Object.values(deletions).every(
        (deleted) => item.rightOrigin && Y.isDeleted(deleted, item.rightOrigin),
      )
      const [first, second] = [itemText(last), itemText(item)]
      if (isByBoth && first === second && isWord(first) && length <= corrected) {
        edits.push({ from: at, to: at + length, insert: '' })
      } else if (corrected > 0 && WORD_END.test(first) && WORD_START.test(second)) {
        edits.push({ from: at, to: at, insert: ' ' })
      }
    }
    last = writerOf(item.lastId) && item
    at += length
  }
  return edits
}

/** Markers such as "**" are repaired in pairs. */
const isWord = (words: string) => !words.includes('\n') && /[\p{L}\p{N}]/u.test(words)

/** Corrections and "Undo" insert text right before what was deleted. */
function lengthCorrected({ doc }: Y.Text, { rightOrigin }: Y.Item): number {
  const next = doc && rightOrigin && Y.getItem(doc.store, rightOrigin)
  return next?.deleted ? next.length : 0
}
