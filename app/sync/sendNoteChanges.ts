import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { waitingNotesRead } from '@fendles/client/reads/waitingNotes'

/** Before the server works on a note: sends what waits, and tells whether all of the note went. */
export async function sendNoteChanges(client: LibraryClient, noteId: string): Promise<boolean> {
  await client.send()
  const waiting = await readOnce(client.db, waitingNotesRead())
  return waiting.every((note) => note.noteId !== noteId)
}
