import type { ShareCaptureRefusalCode } from '@fendles/core/wire/refusals'
import { shareCaptureContent } from '@fendles/core/wire/shareCapture'
import { refreshNote, writeNote } from '../notes/changeNoteText'
import { note_documents, share_captures } from '../storage/serverTables'
import { deleteNote } from './noteDeletion'
import { createNote } from './noteOperations'
import { APPLIED, type OperationContext, type OpOf, type Outcome, Refusal } from './outcome'

/** Saves what was shared through the share sheet, or a later revision of it, which has the same `shareKey`. */
export function applyShareCapture(context: OperationContext, op: OpOf<'share_capture'>): Outcome {
  const { rows, now, madeAt } = context
  const { entityId: id } = op
  const note = refreshNote(rows, id, now)
  const capture = rows.find(share_captures, id)
  if (note && capture?.share_key !== op.payload.shareKey) {
    throw refusal('share_key_taken', 'This note did not come from this share.')
  }
  if (op.op === 'delete') {
    if (note?.deleted_at === null) deleteNote(context, id)
    return APPLIED
  }

  const { shareKey, sharedText, revision } = op.payload
  const content = shareCaptureContent(sharedText, op.payload.context)
  if (!note || !capture) {
    createNote(context, id, { content, source: 'text' })
    // Devices create the tasks for text that is typed on them. For shared text, the server has to create them.
    rows.update(note_documents, id, { tasks_behind_since: now })
  } else if (revision < capture.revision) {
    throw refusal('share_revision_older', 'A later version of this share is already saved.')
  } else if (content !== capture.content) {
    if (note.deleted_at !== null) {
      throw refusal('share_note_deleted', 'The note of this share was deleted.')
    }
    writeNote(context, note, {
      // Merged, because the person may have edited the note since it was shared.
      body: context.merge({ base: capture.content, stored: note.content, wanted: content }).edits,
      row: {
        // The new text may belong on another fendle, unless the person has filed or corrected the note.
        classification_status: note.classification_status === 'corrected' ? undefined : 'pending',
        client_updated_at: madeAt,
        updated_at: now,
      },
    })
  }
  rows.save(share_captures, { id, share_key: shareKey, revision, content })
  return APPLIED
}

function refusal(code: ShareCaptureRefusalCode, message: string): Refusal {
  return new Refusal(code, message)
}
