import type { NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { restoreEditedNote } from './noteDeletion'
import { moveFileToMergedNote } from './noteMerges'
import type { ChangeContext } from './outcome'

type NewFile = { id: string; noteId: NoteId; addedAt: string }

/**
 * Returns the note that a new file belongs to. The phone may not know yet that the file's note was merged into
 * another. Deleted notes get new files too, because they can be restored. Returns null if the library doesn't have the
 * note.
 */
export function noteForFile(context: ChangeContext, file: NewFile): NoteId | null {
  const { rows } = context
  const mergedInto = moveFileToMergedNote(rows, { fileId: file.id, noteId: file.noteId })
  if (mergedInto) return noteForFile(context, { ...file, noteId: mergedInto })
  const note = rows.find(notes, file.noteId)
  if (!note) return null
  const wasAddedLater = note.deleted_at !== null && note.deleted_at < file.addedAt
  if (wasAddedLater) restoreEditedNote(context, note.id)
  return note.id
}
