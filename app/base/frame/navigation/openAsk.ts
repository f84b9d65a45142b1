import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { openPage } from './openPage'

/** Goes to the page where one asks the library something, about `noteId` if it is given. */
export function openAsk({ noteId }: { noteId?: NoteId } = {}): void {
  // The second one tells apart two ways there with the same note.
  const about = noteId && { referenceItemId: noteId, referenceNonce: newId() }
  openPage({ pathname: '/ask', params: about })
}
