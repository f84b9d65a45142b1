import { checklistBoxesByCharOf, couldHoldBox } from '@fendles/core/tasks/checklists/checklistBoxes'
import type { ChecklistBoxes } from '@fendles/core/tasks/checklists/tickChecklistLines'
import { bytesOfBase64 } from '@fendles/core/values/base64'
import * as Y from 'yjs'
import type { LibraryReader } from '../database/port'

/** The checkboxes of a note's current text by the characters of its document; null without one. */
export async function readBoxesByChar(
  tx: LibraryReader,
  noteId: string,
  text: string,
): Promise<ChecklistBoxes | null> {
  if (!couldHoldBox(text)) return null
  const states = await tx.get<{ own: Uint8Array | null; downloaded: string | null }>(
    `SELECT (SELECT state FROM note_text_docs WHERE item_id = ?1) AS own,
      (SELECT state FROM note_doc_downloads WHERE note_id = ?1 AND state != '') AS downloaded`,
    [noteId],
  )
  if (!states?.own && !states?.downloaded) return null
  const updates = await tx.getAll<{ update_bytes: Uint8Array }>(
    'SELECT update_bytes FROM note_text_updates WHERE item_id = ? ORDER BY created_at, id',
    [noteId],
  )
  const document = new Y.Doc()
  try {
    if (states.own) Y.applyUpdate(document, states.own)
    const downloaded = states.downloaded === null ? null : readableUpdate(states.downloaded)
    if (downloaded) Y.applyUpdate(document, downloaded)
    for (const { update_bytes } of updates) Y.applyUpdate(document, update_bytes)
    return checklistBoxesByCharOf(text, document.getText('body'))
  } catch {
    // Without the document, the stored places of the lines still find most boxes.
    return null
  } finally {
    document.destroy()
  }
}

/** A broken update may change a document halfway before it fails, so another one tries it first. */
function readableUpdate(base64: string): Uint8Array | null {
  const scratch = new Y.Doc()
  try {
    const update = bytesOfBase64(base64)
    Y.applyUpdate(scratch, update)
    return update
  } catch {
    return null
  } finally {
    scratch.destroy()
  }
}
