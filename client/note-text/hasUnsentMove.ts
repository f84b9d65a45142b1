import { itemText } from '@fendles/core/note-document/itemText'
import * as Y from 'yjs'

/**
 * Whether the person has moved or deleted a line that the server still has. `answer` is the server's latest response,
 * which lists everything that was deleted there.
 */
export function hasUnsentMove(document: Y.Doc, confirmed: Y.Doc, answer: Uint8Array): boolean {
  const here = Y.createDeleteSetFromStructStore(document.store)
  const { ds: onServer } = Y.decodeUpdate(answer)
  for (let item = confirmed.getText('body')._start; item; item = item.right) {
    const { client, clock } = item.id
    const breaks = item.deleted ? [] : itemText(item).matchAll(/\n/g)
    for (const { index } of breaks) {
      const id = Y.createID(client, clock + index)
      if (Y.isDeleted(here, id) && !Y.isDeleted(onServer, id)) return true
    }
  }
  return false
}
