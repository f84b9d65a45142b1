import type { NoteId } from '@fendles/core/ids/recordId'
import { isOnlyInInbox } from '../acts/filings'
import { notesInInbox } from '../acts/notesInInbox'
import type { LibrarianWork } from '../model/librarianWork'

export async function* inboxNotes({
  rows,
  pause,
}: Pick<LibrarianWork, 'rows' | 'pause'>): AsyncGenerator<NoteId> {
  for (const noteId of notesInInbox(rows)) {
    await pause()
    // Notes are read in pages, so the person may have filed this one since.
    if (noteId && isOnlyInInbox(rows, noteId)) yield noteId
  }
}
