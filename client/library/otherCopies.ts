import type { AccountId } from '@fendles/core/ids/recordId'
import type { DatabasePlatform } from '../database/openDatabaseFile'
import { accountSlug, parseDatabaseFileName } from '../schema/libraryFile'
import { findUnsentInFile } from './stored/findUnsentInStoredFiles'
import { joinUnsentWork, type UnsentApproval, type UnsentWork } from './unsentWork'

type Options = {
  platform: DatabasePlatform
  /** The names of all there are. In browsers asking again takes long, as the page is drawing. */
  files: readonly string[]
  /** Whose libraries stay. */
  userId: AccountId
  /** The unsent work of others that the person agreed to lose. */
  approval?: UnsentApproval
  onError(context: string, error: unknown): void
}

/**
 * Removes the libraries that other accounts left on this device. One with unsent work stays, and so
 * does one that can't be read or that another window has open. Null when nothing is left to ask.
 */
export async function removeOtherCopies(options: Options): Promise<UnsentWork | null> {
  const { files, userId, onError } = options
  const own = accountSlug(userId)
  const left: UnsentWork[] = []
  for (const fileName of files) {
    const file = parseDatabaseFileName(fileName)
    if (file === null || file.account === null || file.account === own) continue
    try {
      const unsentWork = await removeCopy(fileName, options)
      if (unsentWork) left.push(unsentWork)
    } catch (error) {
      onError('another account’s copy was not counted', error)
    }
  }
  return joinUnsentWork(left)
}

function removeCopy(fileName: string, { platform, approval }: Options): Promise<UnsentWork | null> {
  return platform.whileUnused(fileName, async () => {
    const unsentWork = await findUnsentInFile(platform, fileName, approval)
    if (!unsentWork) await platform.deleteDatabaseFile(fileName)
    return unsentWork
  })
}
