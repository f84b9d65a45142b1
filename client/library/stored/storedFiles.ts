import type { AccountId } from '@fendles/core/ids/recordId'
import { readStamp } from '../../database/accountStamp'
import { hasTable } from '../../database/hasTable'
import { isDamage } from '../../database/noticeDamage'
import type { DatabaseFolder, DatabasePlatform } from '../../database/openDatabaseFile'
import { client_state } from '../../schema/deviceTables'
import { accountSlug, databaseFileName, parseDatabaseFileName } from '../../schema/libraryFile'
import { type StoredLibrary, storedLibrary } from './storedLibrary'

type StoredFile = { name: string; version: number }

/**
 * All library files of this account except the current one, oldest first. Also includes files without an account in
 * their name, which may be someone else's.
 */
export async function storedFilesOf(
  folder: DatabaseFolder,
  userId: AccountId,
): Promise<StoredFile[]> {
  const names = await folder.listDatabaseFiles()
  return names
    .flatMap((name) => {
      const file = parseDatabaseFileName(name)
      if (file === null || name === databaseFileName(userId)) return []
      const mayBeOwn = file.account === null || file.account === accountSlug(userId)
      return mayBeOwn ? [{ name, version: file.version }] : []
    })
    .sort((a, b) => a.version - b.version || (a.name < b.name ? -1 : 1))
}

/** Reads a file as it is, with whatever tables it has. Fails if nothing in it can be read. */
export async function readStoredFile<Result>(
  platform: DatabasePlatform,
  fileName: string,
  read: (file: StoredLibrary) => Promise<Result>,
): Promise<Result> {
  async function open(isDamaged: boolean) {
    const file = await platform.readDatabaseFile(fileName, { isDamaged })
    try {
      // If the schema is damaged, opening the file can still succeed, but this query fails.
      const hasFactTable = await hasTable(file, client_state.name)
      return { file, library: storedLibrary(file, { fileName, isDamaged, hasFactTable }) }
    } catch (error) {
      await file.close()
      throw error
    }
  }
  const { file, library } = await open(false).catch((error) => {
    if (error instanceof Error && isDamage(error.message)) return open(true)
    throw error
  })
  try {
    return await read(library)
  } finally {
    await file.close()
  }
}

/**
 * A file with an account in its name belongs to this account, because `storedFilesOf` skips the files of other accounts.
 * The account stored inside can be an earlier one of the same person (`bringLibrary`).
 */
export async function isFileOf(file: StoredLibrary, userId: AccountId): Promise<boolean> {
  if (parseDatabaseFileName(file.fileName)?.account !== null) return true
  const stamp = await readStamp(file).catch(() => null)
  return stamp?.userId === userId
}
