import type { AccountId } from '@fendles/core/ids/recordId'
import { readStamp, writeStamp } from '../database/accountStamp'
import type { LibraryDatabase } from '../database/port'
import type { SignInResult } from './libraryClient'
import type { UnsentApproval } from './unsentWork'
import { wipeLocalCopy } from './wipeLocalCopy'

/**
 * Assigns a library file to an account. If the file belongs to another account, it is emptied first, unless that
 * would lose unsent work that nobody has agreed to discard.
 */
export async function claimLibrary(
  db: LibraryDatabase,
  userId: AccountId,
  discard?: UnsentApproval,
): Promise<SignInResult> {
  const stamp = await readStamp(db)
  if (stamp?.userId === userId) return { result: 'signed_in' }
  if (stamp) {
    const unsentWork = await wipeLocalCopy(db, discard)
    if (unsentWork) return { result: 'needs_decision', ...unsentWork }
  }
  await db.writeTransaction((tx) => writeStamp(tx, userId))
  return { result: 'signed_in' }
}
