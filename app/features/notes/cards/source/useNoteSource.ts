import { type ReadResult, useRead } from '@fendles/app/base/library/useRead'
import { noteSourceOf, noteSourceRead } from '@fendles/client/reads/notes/noteSource'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { NoteSource } from '@fendles/core/wire/noteSource'

/** Null if the note has no source card. */
export function useNoteSource(noteId: NoteId): ReadResult<NoteSource | null> {
  return useRead(noteSourceRead(noteId), noteSourceOf)
}
