import { accountSlug, parseDatabaseFileName } from '../schema/libraryFile'
import { findUnsentInFile } from './stored/findUnsentInStoredFiles'
import type { StoredFilesPlatform } from './stored/storedFiles'
import type { UnsentApproval } from './unsentWork'

type Options = {
  platform: StoredFilesPlatform
  /** Whose libraries stay. */
  userId: string
  /** The unsent work of others that the person agreed to lose. */
  approval?: UnsentApproval
  onError(context: string, error: unknown): void
}

/** What other accounts never sent: how much it is, and the leave to lose exactly that. */
export type OthersUnsentWork = { changes: number; approval: UnsentApproval }

/**
 * Removes the libraries that other accounts left on this device. One with unsent work stays, and so
 * does one that can't be read or that another window has open. Null when nothing is left to ask.
 */
export async function removeOtherCopies(options: Options): Promise<OthersUnsentWork | null> {
  const { platform, userId, onError } = options
  const own = accountSlug(userId)
  const pieces = new Set<string>()
  let changes = 0
  for (const fileName of await platform.listDatabaseFiles()) {
    const file = parseDatabaseFileName(fileName)
    if (file === null || file.account === null || file.account === own) continue
    try {
      const left = await removeCopy(fileName, options)
      changes += left?.changes ?? 0
      for (const piece of left?.approval ?? []) pieces.add(piece)
    } catch (error) {
      onError('another account’s copy was not counted', error)
    }
  }
  return changes > 0 ? { changes, approval: pieces } : null
}

function removeCopy(
  fileName: string,
  { platform, approval }: Options,
): Promise<OthersUnsentWork | null> {
  return platform.whileUnused(fileName, async () => {
    const left = await findUnsentInFile(platform, fileName, approval)
    if (left) return { changes: left.unsent.total, approval: left.approval }
    await platform.deleteDatabaseFile(fileName)
    return null
  })
}
