import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { readStamp } from '../../database/accountStamp'
import { writeLibraryFact } from '../../database/libraryFactTable'
import { isDamage } from '../../database/noticeDamage'
import type { DatabasePlatform } from '../../database/openDatabaseFile'
import type { LibraryDatabase } from '../../database/port'
import { DatabaseInUseError } from '../../database/storageErrors'
import { databaseFileName, SCHEMA_VERSION, SET_ASIDE_PREFIX } from '../../schema/libraryFile'
import { MAYBE_ONLY_HERE } from '../../schema/unfinishedWork'
import { restoreTyping } from '../restoreTyping'
import { PREVIOUS_POSITION } from '../serverHistory'
import { copyDeviceOnlyData } from './copyDeviceOnlyData'
import { copyMigrationRecord } from './copyMigrationRecord'
import { forgetMigratedPieces } from './migratedPieces'
import { showOlderLibrary } from './showOlderLibrary'
import { isFileOf, readStoredFile, storedFilesOf } from './storedFiles'
import type { StoredLibrary } from './storedLibrary'

export type StoredFilesOptions = {
  platform: DatabasePlatform
  userId: AccountId
  onError(context: string, error: unknown): void
}

/** A library fact that exists until the person has been told that some of their library couldn't be read. */
export const DAMAGED_FACT = 'damaged-library'

type Outcome = 'keep' | 'delete' | 'set aside'

/**
 * Moves the contents of this account's older library files into the open library. A file that can't be migrated yet
 * stays, and is tried again later.
 */
export async function migrateStoredFiles(
  db: LibraryDatabase,
  { platform, userId, onError }: StoredFilesOptions,
): Promise<void> {
  const stored = await storedFilesOf(platform, userId).catch((error) => {
    onError('looking for older libraries', error)
    return []
  })
  // Keep the files of later versions for when the app is updated again.
  const fileNames = stored
    .filter(({ version }) => version <= SCHEMA_VERSION)
    .map(({ name }) => name)

  async function visit(
    fileName: string,
    work: (older: StoredLibrary) => Promise<Outcome>,
  ): Promise<Outcome> {
    let isReadable = false
    try {
      return await readStoredFile(platform, fileName, async (older) => {
        if (older.isUnfinished) return 'delete'
        if (!(await isFileOf(older, userId))) return 'keep'
        isReadable = true
        return work(older)
      })
    } catch (error) {
      // If the stored file could be read, the damage may be in the open library instead.
      if (isReadable || !(error instanceof Error && isDamage(error.message))) throw error
      onError('opening an older library', error)
      return 'set aside'
    }
  }

  const waiting = new Set(fileNames)
  /** The name for a damaged file. Only the latest one is kept, to save space on the device. */
  const aside = SET_ASIDE_PREFIX + databaseFileName(userId)

  async function visitFiles(work: (older: StoredLibrary) => Promise<Outcome>): Promise<void> {
    for (const fileName of waiting) {
      try {
        await platform.whileUnused(fileName, async () => {
          const outcome = await visit(fileName, work)
          if (outcome === 'keep') return
          waiting.delete(fileName)
          if (outcome === 'delete') await platform.deleteDatabaseFile(fileName)
          else {
            await writeLibraryFact(db, DAMAGED_FACT, fileName)
            await platform.deleteDatabaseFile(aside)
            await platform.renameDatabaseFile(fileName, aside)
          }
          await forgetMigratedPieces(db, fileName)
        })
      } catch (error) {
        // Don't report a file in use. An older app version in another window sends its changes.
        if (!(error instanceof DatabaseInUseError)) onError('taking over an older library', error)
      }
    }
  }

  async function migrateFile(older: StoredLibrary): Promise<Outcome> {
    await copyDeviceOnlyData(db, older, { userId, onError })
    // The rest of the file can be downloaded again, so an undamaged file can be deleted.
    const outcome = older.damagedTables.size > 0 ? 'set aside' : 'delete'
    // Until the first download, show the rows of the newest file. If they can't be copied, for instance because the
    // disk is full, they appear after the download. The rows of an earlier account may only be here, so their file then stays.
    const stamp = await readStamp(older).catch(() => null)
    const isOfEarlierAccount = stamp !== null && stamp.userId !== userId
    if (isOfEarlierAccount) await writeLibraryFact(db, MAYBE_ONLY_HERE, 'true')
    const isDownloaded = db.powersync.currentStatus.hasSynced
    if (isOfEarlierAccount) await showOlderLibrary(db, older)
    else if (!isDownloaded && older.fileName === fileNames.at(-1)) {
      await showOlderLibrary(db, older).catch((error) => onError('showing an older library', error))
      const last = await older.get<{ id: number | null }>(
        Sql`SELECT max(last_op) AS id FROM ps_buckets`,
      )
      if (last?.id) await writeLibraryFact(db, PREVIOUS_POSITION, String(last.id))
    }
    const { typingBackup } = older
    if (typingBackup) await restoreTyping(db, { typingBackup, userId, onError })
    if (older.damagedTables.size > 0) {
      const tables = [...older.damagedTables].join(', ')
      onError('reading an older library', new Error(`Could not read all rows of ${tables}.`))
    }
    return outcome
  }

  // An earlier file may already have been migrated into a later one. Copy the record of that first, so that nothing is
  // migrated twice.
  if (fileNames.length > 1) {
    await visitFiles(async (older) => {
      await copyMigrationRecord(db, older)
      return 'keep'
    })
  }
  await visitFiles(migrateFile)
}
