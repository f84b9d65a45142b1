import { join } from 'node:path'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { createFairQueue } from '../people/createFairQueue'
import { noteRights } from '../sharing/rights'
import { accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { note_documents } from '../storage/serverTables'
import { createThreads } from '../threads'

/** Updates with fewer base64 characters are applied quickly, so they aren't shortened first. */
const MIN_LENGTH_FOR_THREAD = 50_000

// One queue for all accounts, because it limits how many threads run at once.
const inTurn = createFairQueue()
const findNews = createThreads(join(import.meta.dirname, 'newsThread.ts'))

export type ShortenedUpdate = {
  /** Base64. */
  update: string
  /** Where the text that the device has sent ends, by Yjs client id. Missing if `update` is complete. */
  sentUpTo?: ReadonlyMap<number, number>
}

/**
 * Shortens a long update from a device, so that applying it doesn't block the server. Devices send
 * each typed letter as a separate piece, which makes tens of thousands after a day offline. Another
 * thread joins letters that were typed in a row, and removes what the note already contains.
 *
 * `update` is base64. Returns null if it can't be read, or if it builds on changes that the server
 * doesn't have.
 */
export async function withoutKnownChanges(
  db: Database,
  { userId, noteId }: { userId: AccountId; noteId: NoteId },
  update: string,
): Promise<ShortenedUpdate | null> {
  if (update.length < MIN_LENGTH_FOR_THREAD) return { update }
  const rights = noteRights(db, userId, noteId)
  const stored = rights && accountRows(db, rights.ownerId).find(note_documents, noteId)
  if (!stored) return { update }
  return inTurn(userId, () => findNews<ShortenedUpdate | null>({ state: stored.state, update }))
}
