import type { DatabaseFolder } from '@fendles/client/database/openDatabaseFile'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { UnsentApproval } from '@fendles/client/library/unsentWork'
import { accountSlug } from '@fendles/client/schema/libraryFile'
import type { AccountId } from '@fendles/core/ids/recordId'

/** The library holds more than the person agreed to lose: something was still being saved. */
export class ClearRefusedError extends Error {
  override name = 'ClearRefusedError'

  constructor() {
    super('The library could not be cleared. Nothing was removed.')
  }
}

export class ClearUnfinishedError extends Error {
  override name = 'ClearUnfinishedError'

  constructor(
    /** What was in the library is gone; only files are left. */
    readonly emptied: boolean,
    cause: unknown,
  ) {
    const message = emptied
      ? 'The library was emptied, but some of its files could not be deleted.'
      : 'Fendles could not finish clearing your library on this phone.'
    super(message, { cause })
  }
}

/** Empties an open library, but for unsent work that nobody agreed to lose. */
export async function emptyLibrary(
  client: LibraryClient,
  discard: UnsentApproval | 'everything' | undefined,
): Promise<void> {
  const isEverything = discard === 'everything'
  let approval = isEverything ? undefined : discard
  try {
    for (;;) {
      const result = await client.signOut({ discard: approval })
      if (result.result === 'signed_out') return
      if (!isEverything) throw new ClearRefusedError()
      approval = result.approval
    }
  } catch (error) {
    if (error instanceof ClearRefusedError) throw error
    // A full disk has no room even for emptying. The files can go as they are, with nothing unsent.
    const isFree = isEverything || (await holdsNothingElse(client, approval))
    if (!isFree) throw new ClearUnfinishedError(false, error)
  }
}

async function holdsNothingElse(client: LibraryClient, approved?: UnsentApproval) {
  const left = await client.findUnsentWork(approved).catch(() => 'unreadable')
  return left === null
}

/** Deletes an account's files: its library, those of earlier versions, and damaged ones. */
export async function deleteFilesOf(userId: AccountId, folder: DatabaseFolder): Promise<void> {
  const account = accountSlug(userId)
  try {
    for (const fileName of await folder.listDatabaseFiles()) {
      if (fileName.includes(account)) await folder.deleteDatabaseFile(fileName)
    }
  } catch (cause) {
    throw new ClearUnfinishedError(true, cause)
  }
}
