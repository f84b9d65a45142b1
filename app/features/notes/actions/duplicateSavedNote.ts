import { api } from '@fendles/app/base/api/api'
import { changeFacts, removeFact } from '@fendles/app/base/library/libraryFacts'
import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { refreshClient } from '@fendles/app/base/library/refreshClient'
import { readDeviceState } from '@fendles/client/database/clientState'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { type NoteId, newId, noteIdSchema } from '@fendles/core/ids/recordId'
import type { PreparedNote } from './prepareSavedNote'

/** The copy is on the server in any case; it may only not be here yet. */
export type Duplicate = { id: string; isHere: boolean }

/** Has the server copy a note. */
export async function duplicateSavedNote(
  client: LibraryClient,
  noteId: NoteId,
  { title, content }: Pick<PreparedNote, 'title' | 'content'>,
): Promise<Duplicate> {
  const fact = requestFact(noteId)
  const request = await requestId(client, fact)
  const { id } = await api.duplicateNote(noteId, { id: request, title, content })
  requireSameAccount(client)
  await removeFact(fact, client)
  const { kind } = await refreshClient(client)
  requireSameAccount(client)
  return { id, isHere: kind === 'updated' || kind === 'unsent_left' }
}

/** Asks for another copy next time. */
export function forgetDuplicate(client: LibraryClient, noteId: NoteId): Promise<void> {
  return removeFact(requestFact(noteId), client)
}

const requestFact = (noteId: NoteId) => `duplicate-note:${noteId}`

/** Stays the same until an answer has come, so that asking once more makes no second copy. */
function requestId(client: LibraryClient, fact: string): Promise<NoteId> {
  return changeFacts(async (facts) => {
    const asked = noteIdSchema.safeParse(await readDeviceState(facts, fact))
    if (asked.success) return asked.data
    const id = newId()
    await facts.set(fact, id)
    return id
  }, client)
}
