import type { Schema } from '@powersync/common'
import { databaseFileName } from '../schema/libraryFile'
import type { LibraryDatabase } from './port'
import { prepareDatabase, SchemaMismatchError } from './prepareDatabase'
import { remakeDevelopmentFile } from './remakeDevelopmentFile'
import { buildSyncEngineSchema } from './syncEngineSchema'

/** What each platform does in its own way. */
export type DatabasePlatform = {
  /** Opens the file through the sync engine, or creates it. */
  openDatabase(file: { fileName: string; schema: Schema }): Promise<LibraryDatabase>
}

/** Opens an account's library file, ready to be read and written. */
export async function openDatabaseFile(
  platform: DatabasePlatform,
  { userId }: { userId: string },
): Promise<LibraryDatabase> {
  const db = await platform.openDatabase({
    fileName: databaseFileName(userId),
    schema: buildSyncEngineSchema(),
  })
  try {
    await prepareOrRemake(db)
    return db
  } catch (error) {
    await db.close().catch(() => {}) // The first failure says more than this one.
    throw error
  }
}

async function prepareOrRemake(db: LibraryDatabase): Promise<void> {
  try {
    await prepareDatabase(db)
  } catch (error) {
    const isRemade = error instanceof SchemaMismatchError && (await remakeDevelopmentFile(db))
    if (!isRemade) throw error
  }
}
