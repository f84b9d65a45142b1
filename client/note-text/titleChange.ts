import type { NoteTextExchangeRequest } from '@fendles/core/wire/noteTextExchange'
import * as Y from 'yjs'
import { documentOf, type StoredUpdate } from '../writes/note-document/storedDocument'
import { wasTypedOffline } from './typedOffline'

type UnsentChange = {
  /** The document on the server, as far as this device knows. */
  confirmed: Y.Doc
  /** The same document with the unsent updates. */
  document: Y.Doc
  updates: readonly StoredUpdate[]
}

/** Returns the title before and after the unsent updates, or undefined if they don't change it. */
export function titleChange({
  confirmed,
  document,
  updates,
}: UnsentChange): NoteTextExchangeRequest['title'] {
  const [first] = updates
  const base = titleOf(confirmed)
  if (!first || base === titleOf(document)) return undefined
  const changed = documentOf([Y.encodeStateAsUpdate(confirmed)])
  let wanted = base
  let writtenAt: string | undefined
  // One transaction, because many would be slow.
  changed.transact(() => {
    for (const update of updates) {
      Y.applyUpdate(changed, update.bytes)
      const title = titleOf(changed)
      if (title !== wanted) writtenAt = update.writtenAt
      wanted = title
    }
  })
  changed.destroy()
  return { base, wanted, writtenAt, hasWaited: wasTypedOffline(first) }
}

function titleOf(document: Y.Doc): string {
  return document.getText('title').toString()
}
