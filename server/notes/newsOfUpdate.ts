import { join } from 'node:path'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { createFairQueue } from '../people/createFairQueue'
import { noteRights } from '../sharing/rights'
import { accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { note_documents } from '../storage/serverTables'
import { createThreads } from '../threads'

/** Of base64. Less is read in no time. */
const LONG = 50_000

// Of the whole process, like its processors.
const inTurn = createFairQueue()
const findNews = createThreads(join(import.meta.dirname, 'newsThread.ts'))

/**
 * What a note lacks of an update, which comes and goes as base64. Devices send each letter by itself:
 * after a day without a network that is tens of thousands, and everybody would wait while they are
 * read. In the news, what was written in one go is one piece. Null when it builds on what is missing,
 * or can't be read.
 */
export async function newsOfUpdate(
  db: Database,
  { userId, noteId }: { userId: AccountId; noteId: NoteId },
  update: string,
): Promise<string | null> {
  if (update.length < LONG) return update
  const rights = noteRights(db, userId, noteId)
  const stored = rights && accountRows(db, rights.ownerId).find(note_documents, noteId)
  if (!stored) return update
  return inTurn(userId, () => findNews<string | null>({ state: stored.state, update }))
}
