import type { LibraryReader } from '@fendles/client/database/port'
import { findSavedNoteForLink } from '@fendles/client/reads/savedNoteForLink'
import type { NoteTexts } from '@fendles/client/writes/note-document/storedDocument'

/** The id of the note that has the link already, for a new one that says nothing else. */
export async function noteWithSameLink(
  db: LibraryReader,
  { title, body }: NoteTexts,
): Promise<string | null> {
  const words = `${title} ${body}`.trim()
  if (!/^https?:\/\/\S+$/i.test(words)) return null
  return (await findSavedNoteForLink(db, words))?.id ?? null
}
