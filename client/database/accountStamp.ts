import { isoNow } from '@fendles/core/dates/rowTime'
import type { AccountId } from '@fendles/core/ids/recordId'
import { z } from 'zod'
import { SCHEMA_VERSION } from '../schema/libraryFile'
import { readLibraryFact, writeLibraryFact } from './libraryFactTable'
import type { LibraryReader, LibraryTransaction } from './port'

const stampSchema = z.object({
  userId: z.string().min(1),
  stampedAt: z.string(),
  schemaVersion: z.number(),
})

/** The account that a library file belongs to. */
type AccountStamp = z.infer<typeof stampSchema>

const STAMP_NAME = 'account'

export async function readStamp(db: LibraryReader): Promise<AccountStamp | null> {
  const stamp = await readLibraryFact(db, STAMP_NAME)
  return stamp === null ? null : stampSchema.parse(JSON.parse(stamp))
}

export function writeStamp(tx: LibraryTransaction, userId: AccountId): Promise<void> {
  const stamp: AccountStamp = { userId, stampedAt: isoNow(), schemaVersion: SCHEMA_VERSION }
  return writeLibraryFact(tx, STAMP_NAME, JSON.stringify(stamp))
}

export async function requireLibraryAccount(
  tx: LibraryReader,
  userId: AccountId | null,
): Promise<void> {
  const stamp = await readStamp(tx)
  if (stamp?.userId !== userId) {
    throw new Error('This library belongs to another account.')
  }
}
