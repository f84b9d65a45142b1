import type { AccountId } from '@fendles/core/ids/recordId'
import type { DatabasePlatform } from '../database/openDatabaseFile'
import type { FileStorage } from '../files/libraryFiles'
import { accountSlug, earlierFileName, parseDatabaseFileName } from '../schema/libraryFile'

type Options = {
  platform: Pick<DatabasePlatform, 'listDatabaseFiles' | 'renameDatabaseFile' | 'whileUnused'>
  fileStorage: FileStorage
}

/**
 * Gives the library of an earlier account on this device to a new account of the same person. When the new account's
 * library opens, `migrateStoredFiles` moves everything over, and `createServerHistory` sends it to the server.
 */
export async function bringLibrary(
  { platform, fileStorage }: Options,
  { from, to }: { from: AccountId; to: AccountId },
): Promise<void> {
  const [before, after] = [accountSlug(from), accountSlug(to)]
  // The library comes last, because files of accounts without a library are deleted.
  await moveFiles(fileStorage, before, after)
  for (const name of await platform.listDatabaseFiles()) {
    const file = parseDatabaseFileName(name)
    if (file?.account !== before) continue
    const newName = name.replace(before, after)
    await platform.whileUnused(name, () =>
      platform.renameDatabaseFile(
        name,
        newName.startsWith('earlier-') ? newName : earlierFileName(newName),
      ),
    )
  }
}

/** One file after another, so that a large library needs little more space. */
async function moveFiles(storage: FileStorage, before: string, after: string): Promise<void> {
  const [from, to] = [storage.of(before), storage.of(after)]
  for (const { path } of await from.list()) {
    const address = await from.addressOf(path)
    if (address) await to.copyIn(path, address)
    await from.remove(path)
  }
  await storage.removeAll(before)
}
