import { api } from '@fendles/app/base/api/api'
import { changeFacts, removeFact } from '@fendles/app/base/library/libraryFacts'
import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { refreshClient } from '@fendles/app/base/library/refreshClient'
import { readClientState } from '@fendles/client/database/clientState'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { derivedId } from '@fendles/core/ids/derivedId'
import { sha256Hex } from '@fendles/core/ids/digests'
import { type NoteId, newId, noteIdSchema } from '@fendles/core/ids/recordId'
import type { PreparedNote } from './prepareSavedNote'

/** `isHere` is false if the copy hasn't been downloaded to this device yet. */
export type Duplicate = { id: string; isHere: boolean }

export async function duplicateSavedNote(
  client: LibraryClient,
  noteId: NoteId,
  { title, content }: Pick<PreparedNote, 'title' | 'content'>,
): Promise<Duplicate> {
  const fact = requestFact(noteId)
  const attempt = await attemptId(client, fact)
  // Depends on the text, because a retry after an edit needs another copy.
  const request = derivedId<NoteId>(sha256Hex(JSON.stringify([attempt, title, content])))
  const { id } = await api.duplicateNote(noteId, { id: request, title, content })
  requireSameAccount(client)
  await removeFact(fact, client)
  const { kind } = await refreshClient(client)
  requireSameAccount(client)
  return { id, isHere: kind === 'updated' || kind === 'unsent_left' }
}

/** Makes the next request create another copy. */
export function forgetDuplicate(client: LibraryClient, noteId: NoteId): Promise<void> {
  return removeFact(requestFact(noteId), client)
}

const requestFact = (noteId: NoteId) => `duplicate-note:${noteId}`

/** The id stays the same until the server has answered, so that a retry doesn't create a second copy. */
function attemptId(client: LibraryClient, fact: string): Promise<NoteId> {
  return changeFacts(async (facts) => {
    const stored = noteIdSchema.safeParse(await readClientState(facts, fact))
    if (stored.success) return stored.data
    const id = newId()
    await facts.set(fact, id)
    return id
  }, client)
}
