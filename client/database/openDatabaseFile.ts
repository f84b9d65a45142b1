import type { AccountId } from '@fendles/core/ids/recordId'
import type { Schema } from '@powersync/common'
import { databaseFileName, earlierFileName } from '../schema/libraryFile'
import type { ClosedFile, LibraryDatabase } from './port'
import { prepareDatabase, SchemaMismatchError } from './prepareDatabase'
import { buildSyncEngineSchema } from './syncEngineSchema'

/** What each platform does in its own way. */
export type DatabasePlatform = DatabaseFolder & {
  /** Opens the file through the sync engine, or creates it. */
  openDatabase(file: { fileName: string; schema: Schema } & WindowChoice): Promise<LibraryDatabase>
  /**
   * Reads a closed file without the sync engine, which writes into each that it opens. SQLite refuses
   * one whose list of tables is damaged or whose end is missing; `isDamaged` has it read the rest.
   */
  readDatabaseFile(fileName: string, options: { isDamaged: boolean }): Promise<ClosedFile>
}

/** The place where a platform keeps library files, as files. */
export type DatabaseFolder = {
  /** The names of the files in it, those of other accounts and versions among them. */
  listDatabaseFiles(): Promise<string[]>
  /** Deletes a closed file with everything that SQLite keeps beside it. */
  deleteDatabaseFile(fileName: string): Promise<void>
  /** Keeps a closed file under another name, which makes room for a new one. */
  renameDatabaseFile(fileName: string, newName: string): Promise<void>
  /** Keeps other windows from the file for that long, or fails with a `DatabaseInUseError`. */
  whileUnused<Result>(fileName: string, work: () => Promise<Result>): Promise<Result>
}

/** In browsers, where only one window at a time can have a library open. */
export type WindowChoice = {
  /** Asks the window that has the file to close it. */
  takeOver?: boolean
  /** Another window asks for the file and waits until it is closed here. */
  onWanted?: () => void
}

/**
 * Opens an account's library file, ready to be read and written. One with other tables makes room for
 * a new one; `takeOverStoredFiles` then brings over what was never sent.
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
      await db.close().catch(() => {}) // The first failure says more than this one.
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
