import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { openPage } from './openPage'

/** Opens a new conversation with the Librarian, about a note if one is given. */
export function openAsk({ noteId }: { noteId?: NoteId } = {}): void {
  // The nonce distinguishes two questions about the same note.
  const about = noteId && { referenceItemId: noteId, referenceNonce: newId() }
  openPage({ pathname: '/ask', params: about })
}
