import { api } from '@fendles/app/base/api/api'
import { writeFact } from '@fendles/app/base/library/libraryFacts'
import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { refreshClient } from '@fendles/app/base/library/refreshClient'
import { readLibraryFact } from '@fendles/client/database/libraryFactTable'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { changeLibraryFacts } from '@fendles/client/writes/changeLibraryFacts'
import { sha256Hex } from '@fendles/core/ids/digests'
import { type NoteId, newId, noteIdSchema } from '@fendles/core/ids/recordId'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import type { PreparedNote } from './prepareSavedNote'

/** `isHere` is false if the copy hasn't been downloaded to this device yet. */
export type Duplicate = { id: string; isHere: boolean }

export async function duplicateSavedNote(
  client: LibraryClient,
  noteId: NoteId,
  { title, content }: Pick<PreparedNote, 'title' | 'content'>,
): Promise<Duplicate> {
  const fact = requestFact(noteId)
  const textHash = sha256Hex(JSON.stringify([title, content]))
  const requestId = await requestIdFor(client, { fact, textHash })
  const { id } = await api.duplicateNote(noteId, { id: requestId, title, content })
  requireSameAccount(client)
  await writeFact(fact, null, client)
  const { kind } = await refreshClient(client)
  requireSameAccount(client)
  // "unsent_left" means that everything was downloaded, although some changes are still unsent.
  return { id, isHere: kind === 'updated' || kind === 'unsent_left' }
}

/** Forgets the stored request id, so that the next request creates another copy. */
export function forgetDuplicate(client: LibraryClient, noteId: NoteId): Promise<void> {
  return writeFact(requestFact(noteId), null, client)
}

const requestFact = (noteId: NoteId) => `duplicate-note:${noteId}`

const requestSchema = z.object({ id: noteIdSchema, textHash: z.string() })

/** A retry with the same text uses the same id, so that the server doesn't create a second copy. */
function requestIdFor(
  client: LibraryClient,
  { fact, textHash }: { fact: string; textHash: string },
): Promise<NoteId> {
  return changeLibraryFacts(client, async (facts) => {
    const stored = requestSchema.safeParse(parsedJson(await readLibraryFact(facts, fact))).data
    if (stored?.textHash === textHash) return stored.id
    const id: NoteId = newId()
    await facts.set(fact, JSON.stringify({ id, textHash }))
    return id
  })
}
