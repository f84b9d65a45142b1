import { columnsOf } from '@fendles/core/schema/columnsOf'
import { note_text_changes } from '@fendles/core/schema/noteTables'
import { NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import { writeNote } from '../notes/changeNoteText'
import { noteOf } from './noteOf'
import { APPLIED, type OperationContext, type OpOf, type Outcome, Refusal } from './outcome'

/** Undoes a change that the server made to a note's text, or only dismisses the message about that change. */
export function applyNoteTextChange(
  context: OperationContext,
  op: OpOf<'note_text_change'>,
): Outcome {
  const { rows, now, madeAt } = context
  const change = rows.find(note_text_changes, op.entityId)
  if (!change) throw new Refusal(NOT_FOUND_CODE, 'This change of the note is no longer there.')
  const { before_content: before, after_content: after } = change
  if (op.payload.undoneAt && change.undone_at === null && before !== null && after !== null) {
    const note = noteOf(context, change.item_id)
    writeNote(context, note, {
      // Merged, so that text written since is kept.
      body: context.merge({ base: after, stored: note.content, wanted: before }).edits,
      writer: 'undo',
      row: { client_updated_at: madeAt, updated_at: now },
    })
  }
  rows.update(note_text_changes, change.id, {
    ...columnsOf(note_text_changes, op.payload),
    updated_at: now,
  })
  return APPLIED
}
