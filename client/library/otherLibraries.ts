import type { AccountId } from '@fendles/core/ids/recordId'
import type { DatabasePlatform } from '../database/openDatabaseFile'
import { accountSlug, parseDatabaseFileName } from '../schema/libraryFile'
import { findUnsentInFile } from './stored/findUnsentInStoredFiles'
import { joinUnsentWork, type UnsentApproval, type UnsentWork } from './unsentWork'

type Options = {
  platform: DatabasePlatform
  /** The names of all library files. Passed in, because listing them is slow in browsers while the page is drawing. */
  files: readonly string[]
  /** The account whose libraries stay, if any. */
  userId: AccountId | null
  approval?: UnsentApproval
  onError(context: string, error: unknown): void
}

/**
 * Removes other accounts' libraries from this device. Keeps those that are in use or can't be
 * read, and those with unsent work that the person hasn't agreed to lose. Returns that work.
 */
export async function removeOtherLibraries(options: Options): Promise<UnsentWork | null> {
  const { files, userId, onError } = options
  const own = userId && accountSlug(userId)
  const remaining: UnsentWork[] = []
  for (const fileName of files) {
    const file = parseDatabaseFileName(fileName)
    if (file === null || file.account === null || file.account === own) continue
    try {
      const unsentWork = await removeCopy(fileName, options)
      if (unsentWork) remaining.push(unsentWork)
    } catch (error) {
      onError('another account’s copy was not counted', error)
    }
  }
  return joinUnsentWork(remaining)
}

function removeCopy(fileName: string, { platform, approval }: Options): Promise<UnsentWork | null> {
  return platform.whileUnused(fileName, async () => {
    const unsentWork = await findUnsentInFile(platform, fileName, approval)
    if (!unsentWork) await platform.deleteDatabaseFile(fileName)
    return unsentWork
  })
}
