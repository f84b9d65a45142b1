import type { DatabaseFolder } from '@fendles/client/database/openDatabaseFile'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { UnsentApproval } from '@fendles/client/library/unsentWork'
import { accountSlug } from '@fendles/client/schema/libraryFile'
import type { AccountId } from '@fendles/core/ids/recordId'

/** The library contains more unsent data than the person agreed to delete. */
export class ClearRefusedError extends Error {
  override name = 'ClearRefusedError'

  constructor() {
    super('The library could not be cleared. Nothing was removed.')
  }
}

export class ClearUnfinishedError extends Error {
  override name = 'ClearUnfinishedError'

  constructor(
    readonly emptied: boolean,
    cause: unknown,
  ) {
    const message = emptied
      ? 'The library was emptied, but some of its files could not be deleted.'
      : 'Fendles could not finish clearing your library on this phone.'
    super(message, { cause })
  }
}

/** Deletes nothing if the library has unsent data that isn't in `discard`. */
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
      // Includes work that was added since the last attempt.
      approval = result.approval
    }
  } catch (error) {
    if (error instanceof ClearRefusedError) throw error
    // On a full disk, even deleting rows fails. Don't throw if the person agreed to lose all unsent
    // data, because the caller deletes the files next.
    const mayDeleteFiles = isEverything || (await hasOnlyApproved(client, approval))
    if (!mayDeleteFiles) throw new ClearUnfinishedError(false, error)
  }
}

async function hasOnlyApproved(client: LibraryClient, approved?: UnsentApproval) {
  const left = await client.findUnsentWork(approved).catch(() => 'unreadable')
  return left === null
}

/** Includes files of earlier versions of the app, and damaged ones. */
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
