import type { AccountId } from '@fendles/core/ids/recordId'
import type { Schema } from '@powersync/common'
import { databaseFileName, earlierFileName } from '../schema/libraryFile'
import type { LibraryDatabase, LibraryFileReader } from './port'
import { prepareDatabase, SchemaMismatchError } from './prepareDatabase'
import { buildSyncEngineSchema } from './syncEngineSchema'

export type DatabasePlatform = DatabaseFolder & {
  /** Opens the file with the sync engine, or creates it. */
  openDatabase(file: { fileName: string; schema: Schema } & WindowChoice): Promise<LibraryDatabase>
  /**
   * Reads a closed file without the sync engine, which would write to it. With `isDamaged`, reads
   * what is left of a damaged file that SQLite would otherwise refuse.
   */
  readDatabaseFile(fileName: string, options: { isDamaged: boolean }): Promise<LibraryFileReader>
}

export type DatabaseFolder = {
  /** Includes the files of other accounts and versions. */
  listDatabaseFiles(): Promise<string[]>
  /** Deletes a closed file, including SQLite's additional files. */
  deleteDatabaseFile(fileName: string): Promise<void>
  /** The file must be closed. */
  renameDatabaseFile(fileName: string, newName: string): Promise<void>
  /**
   * Locks the file against other windows while `work` runs. Fails with a `DatabaseInUseError` if another window has it
   * open.
   */
  whileUnused<Result>(fileName: string, work: () => Promise<Result>): Promise<Result>
}

/** For browsers, where only one window at a time can have a library open. */
export type WindowChoice = {
  /** Asks the window that has the file to close it. */
  takeOver?: boolean
  /** Called when another window is waiting for this one to close the file. */
  onWanted?: () => void
}

/**
 * Opens an account's library file, ready for use. If its tables don't match this build, renames the file and creates a
 * new one. `migrateStoredFiles` later moves the old contents over.
 */
export async function openDatabaseFile(
  platform: DatabasePlatform,
  { userId, ...windowChoice }: { userId: AccountId } & WindowChoice,
): Promise<LibraryDatabase> {
  const fileName = databaseFileName(userId)

  async function open(): Promise<LibraryDatabase> {
    const schema = buildSyncEngineSchema()
    const db = await platform.openDatabase({ fileName, schema, ...windowChoice })
    try {
      await prepareDatabase(db)
      return db
    } catch (error) {
      await db.close().catch(() => {}) // Report the first error, not a failure to close.
      throw error
    }
  }

  try {
    return await open()
  } catch (error) {
    if (!(error instanceof SchemaMismatchError)) throw error
    await platform.whileUnused(fileName, () =>
      platform.renameDatabaseFile(fileName, earlierFileName(fileName)),
    )
    return open()
  }
}
