import type { NoteId } from '@fendles/core/ids/recordId'
import { notesInInbox } from '../acts/notesInInbox'
import type { Night } from './night'

/** The notes that are in the Inbox alone, the latest first. Others get their turn in between. */
export async function* inboxNotes({ rows, pause }: Night): AsyncGenerator<NoteId> {
  for (const noteId of notesInInbox(rows)) {
    await pause()
    if (noteId !== null) yield noteId
  }
}
