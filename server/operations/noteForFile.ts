import type { NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { restoreEditedNote } from './noteDeletion'
import { moveFileToMergedNote } from './noteMerges'
import type { ChangeContext } from './outcome'

type NewFile = { id: string; noteId: NoteId; addedAt: string }

/**
 * Returns the note that a new file belongs to, or null if the library doesn't have it. If the phone names a note that
 * was merged into another, returns that other note. Restores the note if it was deleted before the file was added.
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
