import type { DatabaseFolder } from '../database/openDatabaseFile'
import type { FileStorage } from './libraryFiles'

/** Removes the files of accounts that no longer have a library on this device. */
export async function removeLeftoverFiles(
  storage: FileStorage,
  { listDatabaseFiles }: Pick<DatabaseFolder, 'listDatabaseFiles'>,
): Promise<void> {
  const accounts = await storage.accounts()
  if (accounts.length === 0) return
  const libraries = await listDatabaseFiles()
  for (const account of accounts) {
    if (!libraries.some((name) => name.includes(account))) await storage.removeAll(account)
  }
}
