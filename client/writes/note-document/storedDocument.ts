import type { NoteId } from '@fendles/core/ids/recordId'
import { wordsClientId } from '@fendles/core/note-document/writerIds'
import { Sql } from '@fendles/core/schema/sql'
import { bytesOfBase64 } from '@fendles/core/values/base64'
import * as Y from 'yjs'
import type { LibraryReader } from '../../database/port'

export type StoredUpdate = { id: string; bytes: Uint8Array }

/** A note's document, as this device has it. */
export type StoredDocument = {
  /** What the server has too, as updates. None when the device never had the note's document. */
  confirmed: Uint8Array[]
  /** What was written here since, in order. */
  updates: StoredUpdate[]
}

/** Only inside a transaction: between two reads, words could go from the one part to the other. */
export async function readStoredDocument(
  tx: LibraryReader,
  noteId: NoteId,
): Promise<StoredDocument> {
  const states = await tx.get<{ own: Uint8Array | null; downloaded: string | null }>(
    Sql`SELECT (SELECT state FROM note_text_docs WHERE item_id = ?1) AS own,
      (SELECT state FROM note_doc_downloads WHERE note_id = ?1 AND state != '') AS downloaded`,
    [noteId],
  )
  const updates = await readStoredUpdates(tx, noteId)
  const downloaded = states?.downloaded ? readableUpdate(states.downloaded) : null
  return { confirmed: [states?.own, downloaded].filter((state) => state != null), updates }
}

/** Something was downloaded besides the device's own copy, and what is typed next may build on it. */
export function hasNewerDownload({ confirmed, updates }: StoredDocument): boolean {
  return confirmed.length > 1 && updates.length === 0
}

export function readStoredUpdates(db: LibraryReader, noteId: NoteId): Promise<StoredUpdate[]> {
  return db.getAll<StoredUpdate>(
    Sql`SELECT id, update_bytes AS bytes FROM note_text_updates
    WHERE item_id = ? ORDER BY created_at, id`,
    [noteId],
  )
}

export async function countStoredUpdates(db: LibraryReader, noteId: NoteId): Promise<number> {
  const sql = Sql`SELECT count(*) AS count FROM note_text_updates WHERE item_id = ?`
  return (await db.get<{ count: number }>(sql, [noteId]))?.count ?? 0
}

/**
 * The words of the note's row, where that changed after the document last came from the server: it sends
 * rows while others still write, and documents only afterwards.
 */
export async function readLaterText(tx: LibraryReader, noteId: NoteId): Promise<string | null> {
  const row = await tx.get<{ content: string }>(
    Sql`SELECT content FROM (SELECT content, updated_at FROM items WHERE id = ?1
        UNION ALL SELECT content, updated_at FROM shared_note_copies WHERE id = ?1)
      WHERE updated_at > coalesce((SELECT updated_at FROM note_text_docs WHERE item_id = ?1), '')`,
    [noteId],
  )
  return row?.content ?? null
}

export function documentOf(updates: readonly Uint8Array[]): Y.Doc {
  // Drawing a name takes longer than all the rest, and no update carries it.
  const document = new Y.Doc({ guid: 'note' })
  document.clientID = wordsClientId(document.clientID)
  try {
    for (const update of updates) Y.applyUpdate(document, update)
    return document
  } catch (error) {
    document.destroy()
    throw error
  }
}

/** Whether the document lacks something that other parts of it build on. */
export function hasGaps({ store }: Y.Doc): boolean {
  return store.pendingStructs !== null || store.pendingDs !== null
}

export type NoteTexts = { title: string; body: string }

export function textsOf(document: Y.Doc): NoteTexts {
  return {
    title: document.getText('title').toString(),
    body: document.getText('body').toString(),
  }
}

/** Null for a copy that can't be read: the server sends another one. */
function readableUpdate(base64: string): Uint8Array | null {
  try {
    const update = bytesOfBase64(base64)
    // A broken update may change a document halfway before it fails, so another one tries it first.
    documentOf([update]).destroy()
    return update
  } catch {
    return null
  }
}
