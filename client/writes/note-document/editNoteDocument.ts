import type { NoteId } from '@fendles/core/ids/recordId'
import type * as Y from 'yjs'
import type { WriteContext } from '../runWrite'
import { changeStoredDocument } from './changeStoredDocument'
import { saveTypedUpdate } from './documentWrites'
import { type NoteTexts, textsOf } from './storedDocument'

/**
 * Changes the words of a note that may also be open, and gives them as they are then. Null when its
 * document can't be changed now.
 */
export async function editNoteDocument(
  ctx: WriteContext,
  noteId: NoteId,
  edit: (document: Y.Doc, shown: string) => void,
): Promise<NoteTexts | null> {
  const changed = await changeStoredDocument(ctx, noteId, edit)
  if (!changed) return null
  const { document, update, confirmed, hasNewerDownload } = changed
  if (update) {
    await saveTypedUpdate(ctx, {
      noteId,
      id: ctx.newId(),
      bytes: update,
      document,
      confirmed,
      hasNewerDownload,
      onTasksFailed(error) {
        throw error
      },
    })
  }
  return textsOf(document)
}
