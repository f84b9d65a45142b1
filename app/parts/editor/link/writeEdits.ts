import type { TextEdit } from '@fendles/core/text-merge/textEdits'
import * as Y from 'yjs'

/** Applies edits whose offsets refer to the text as it was before them. */
export function writeEdits(text: Y.Text, edits: readonly TextEdit[], origin: symbol): void {
  const lastFirst = edits.toSorted((a, b) => b.from - a.from || b.to - a.to)
  const write = () => {
    for (const { from, to, insert } of lastFirst) {
      if (to > from) text.delete(from, to - from)
      if (insert !== '') text.insert(from, insert)
    }
  }
  if (text.doc) Y.transact(text.doc, write, origin)
}

/** The number that the next character written on this phone gets. */
export function nextClock({ store, clientID }: Y.Doc): number {
  return Y.getState(store, clientID)
}
