import { applyUpdateKeepingLines } from '@fendles/core/note-document/applyUpdateKeepingLines'
import { Sql } from '@fendles/core/schema/sql'
import type { TextEdit } from '@fendles/core/text-merge/textEdits'
import * as Y from 'yjs'
import type { LibraryReader } from '../database/port'
import { documentOf, type StoredUpdate } from '../writes/note-document/storedDocument'

type Sent = {
  noteId: string
  /** The server's current document, which already contains `updates`. */
  confirmed: Y.Doc
  updates: readonly StoredUpdate[]
}

/**
 * A download can delete a line in which the person was typing. The document that was stored before the download still
 * has that line. Returns the edits that restore such lines, and the text that the edits apply to.
 */
export async function findLinesDeletedByDownload(
  db: LibraryReader,
  { noteId, confirmed, updates }: Sent,
): Promise<{ text: string; edits: TextEdit[] }> {
  const sql = Sql`SELECT state FROM note_text_docs WHERE item_id = ?`
  const stored = await db.get<{ state: Uint8Array }>(sql, [noteId])
  const before = stored ? [stored.state] : []
  const storedVersion = new Map(before.flatMap((state) => [...Y.parseUpdateMeta(state).to]))
  const document = documentOf([...before, ...updates.map(({ bytes }) => bytes)])
  const edits = applyUpdateKeepingLines(document, {
    update: Y.encodeStateAsUpdate(confirmed),
    seen: storedVersion,
  })
  const text = document.getText('body').toString()
  document.destroy()
  return { text, edits }
}
