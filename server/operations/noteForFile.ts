import type { NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { bringBack } from './noteDeletion'
import { joinMergedNote } from './noteMerges'
import type { ChangeContext } from './outcome'

type NewFile = { id: string; noteId: NoteId; addedAt: string }

/**
 * The note that a file now belongs to, which its phone may not know yet; null when it is gone for
 * good. A file of a deleted note is taken too: it comes back with the note.
 */
export function noteForFile(context: ChangeContext, file: NewFile): NoteId | null {
  const { rows } = context
  const mergedInto = joinMergedNote(rows, { fileId: file.id, noteId: file.noteId })
  if (mergedInto) return noteForFile(context, { ...file, noteId: mergedInto })
  const note = rows.find(notes, file.noteId)
  if (!note) return null
  const wasAddedLater = note.deleted_at !== null && note.deleted_at < file.addedAt
  if (wasAddedLater) bringBack(context, note.id)
  return note.id
}
