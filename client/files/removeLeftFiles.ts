import type { DatabaseFolder } from '../database/openDatabaseFile'
import type { FileStorage } from './libraryFiles'

/**
 * Removes the files of accounts that have no library here any more. Files go with their library, but
 * never before it: whatever cuts the removal off, it ends at the next start.
 */
export async function removeLeftFiles(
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
