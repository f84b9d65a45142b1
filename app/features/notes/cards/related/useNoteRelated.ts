import { type ReadResult, useRead } from '@fendles/app/base/library/useRead'
import {
  type RelatedNote,
  relatedNoteOf,
  relatedNotesRead,
} from '@fendles/client/reads/notes/relatedNotes'
import type { NoteId } from '@fendles/core/ids/recordId'

/** Notes that the person linked come first, then the best matches. */
export function useNoteRelated(noteId: NoteId): ReadResult<RelatedNote[]> {
  return useRead(relatedNotesRead(noteId), (rows) => rows.map(relatedNoteOf))
}
