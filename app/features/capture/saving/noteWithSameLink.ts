import type { LibraryReader } from '@fendles/client/database/port'
import { findSavedNoteForLink } from '@fendles/client/reads/savedNoteForLink'
import type { NoteTexts } from '@fendles/client/writes/note-document/storedDocument'

/** If a new note contains only a link, the id of another note with the same link. */
export async function noteWithSameLink(
  db: LibraryReader,
  { title, body }: NoteTexts,
): Promise<string | null> {
  const text = `${title} ${body}`.trim()
  if (!/^https?:\/\/\S+$/i.test(text)) return null
  return (await findSavedNoteForLink(db, text))?.id ?? null
}
