import { Schema } from '@powersync/common'
import type { DatabaseFolder, DatabasePlatform } from '../../database/openDatabaseFile'
import type { LibraryDatabase } from '../../database/port'
import { accountSlug, databaseFileName, parseDatabaseFileName } from '../../schema/libraryFile'
import { readStamp } from '../accountStamp'

type StoredFile = { name: string; version: number }

/** The files in which other versions of the app kept this account's library, the oldest first. */
export async function storedFilesOf(folder: DatabaseFolder, userId: string): Promise<StoredFile[]> {
  const names = await folder.listDatabaseFiles()
  return names
    .flatMap((name) => {
      const file = parseDatabaseFileName(name)
      if (file === null || name === databaseFileName(userId)) return []
      const mayBeTheirs = file.account === null || file.account === accountSlug(userId)
      return mayBeTheirs ? [{ name, version: file.version }] : []
    })
    .sort((a, b) => a.version - b.version || (a.name < b.name ? -1 : 1))
}

/** Opens a file as it is, with whatever tables it has, and closes it again. */
export async function readStoredFile<Result>(
  platform: DatabasePlatform,
  fileName: string,
  read: (file: LibraryDatabase) => Promise<Result>,
): Promise<Result> {
  const file = await platform.openDatabase({ fileName, schema: new Schema({}) })
  try {
    return await read(file)
  } finally {
    await file.close()
  }
}

/** A file without an account in its name needs the account's stamp inside. */
export async function isFileOf(file: LibraryDatabase, userId: string): Promise<boolean> {
  const stamp = await readStamp(file)
  return stamp ? stamp.userId === userId : parseDatabaseFileName(file.fileName)?.account !== null
}
