import { Sql } from '@fendles/core/schema/sql'
import type { NoteTextExchangeRequest } from '@fendles/core/wire/noteTextExchange'
import * as Y from 'yjs'
import type { LibraryReader } from '../database/port'
import { documentOf, hasGaps, type StoredUpdate } from '../writes/note-document/storedDocument'
import { wasTypedOffline } from './typedOffline'

type UnsentChange = {
  noteId: string
  /** The document on the server, as far as this device knows. */
  confirmed: Y.Doc
  /** The same document with the unsent updates. */
  document: Y.Doc
  updates: readonly StoredUpdate[]
}

/**
 * Returns the title before and after the unsent updates, or undefined if they don't change it.
 *
 * If the title was also changed elsewhere, `document` mixes the letters of both new titles. So the
 * updates are applied to this device's own copy, unless they depend on downloaded changes.
 */
export async function titleChange(
  db: LibraryReader,
  { noteId, confirmed, document, updates }: UnsentChange,
): Promise<NoteTextExchangeRequest['title']> {
  const merged = { base: titleOf(confirmed), wanted: titleOf(document) }
  const [first] = updates
  if (!first || merged.base === merged.wanted) return undefined
  const sql = Sql`SELECT state FROM note_text_docs WHERE item_id = ?`
  const stored = await db.get<{ state: Uint8Array }>(sql, [noteId])
  if (!stored) return merged
  return { ...(typedTitle(stored.state, updates) ?? merged), hasWaited: wasTypedOffline(first) }
}

/**
 * The title before and after the updates, and when it was last changed. Null if the updates depend
 * on text that `state` lacks.
 */
function typedTitle(state: Uint8Array, updates: readonly StoredUpdate[]) {
  const document = documentOf([state])
  const base = titleOf(document)
  let wanted = base
  let titleWrittenAt: string | undefined
  // One transaction, because many would be slow.
  document.transact(() => {
    for (const { bytes, writtenAt } of updates) {
      Y.applyUpdate(document, bytes)
      const title = titleOf(document)
      if (title !== wanted) titleWrittenAt = writtenAt
      wanted = title
    }
  })
  const isWhole = !hasGaps(document)
  document.destroy()
  return isWhole ? { base, wanted, writtenAt: titleWrittenAt } : null
}

function titleOf(document: Y.Doc): string {
  return document.getText('title').toString()
}
