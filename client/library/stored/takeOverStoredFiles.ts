import type { AccountId } from '@fendles/core/ids/recordId'
import { writeClientState } from '../../database/clientState'
import { isDamage } from '../../database/noticeDamage'
import type { DatabasePlatform } from '../../database/openDatabaseFile'
import type { LibraryDatabase } from '../../database/port'
import { DatabaseInUseError } from '../../database/storageErrors'
import { databaseFileName, SCHEMA_VERSION, SET_ASIDE_PREFIX } from '../../schema/libraryFile'
import { adoptCarriedRecord } from './adoptCarriedRecord'
import { bringLibrary } from './bringLibrary'
import { isFileOf, readStoredFile, storedFilesOf } from './storedFiles'
import type { StoredLibrary } from './storedLibrary'
import { forgetTakenPieces } from './takenPieces'
import { takeOverFile } from './takeOverFile'

export type StoredFilesOptions = {
  platform: DatabasePlatform
  userId: AccountId
  onError(context: string, error: unknown): void
}

/** Stays in `client_state` until the person was told that not all could be read. */
export const DAMAGED_FACT = 'damaged-library'

/** What becomes of a file after a visit. */
type Outcome = 'stays' | 'goes' | 'is set aside'

/**
 * Brings into the open library what earlier versions of the app left in files of their own, and
 * removes those. What can't be taken over now stays for the next time.
 */
export async function takeOverStoredFiles(
  db: LibraryDatabase,
  { platform, userId, onError }: StoredFilesOptions,
): Promise<void> {
  const stored = await storedFilesOf(platform, userId).catch((error) => {
    onError('looking for older libraries', error)
    return []
  })
  // Those of later versions stay for them.
  const older = stored.filter(({ version }) => version <= SCHEMA_VERSION)
  const fileNames = older.map(({ name }) => name)

  async function visit(
    fileName: string,
    work: (older: StoredLibrary) => Promise<Outcome>,
  ): Promise<Outcome> {
    let isReadable = false
    try {
      return await readStoredFile(platform, fileName, async (older) => {
        if (older.isUnfinished) return 'goes'
        if (!(await isFileOf(older, userId))) return 'stays'
        isReadable = true
        return work(older)
      })
    } catch (error) {
      // From then on, it could be the open library that is damaged.
      if (isReadable || !(error instanceof Error && isDamage(error.message))) throw error
      onError('opening an older library', error)
      return 'is set aside'
    }
  }

  const waiting = new Set(fileNames)
  /** Only the last damaged file stays, or they would fill the device. */
  const aside = SET_ASIDE_PREFIX + databaseFileName(userId)

  async function visitFiles(work: (older: StoredLibrary) => Promise<Outcome>): Promise<void> {
    for (const fileName of waiting) {
      try {
        await platform.whileUnused(fileName, async () => {
          const outcome = await visit(fileName, work)
          if (outcome === 'stays') return
          waiting.delete(fileName)
          if (outcome === 'goes') await platform.deleteDatabaseFile(fileName)
          else {
            await writeClientState(db, DAMAGED_FACT, fileName)
            await platform.deleteDatabaseFile(aside)
            await platform.renameDatabaseFile(fileName, aside)
          }
          await forgetTakenPieces(db, fileName)
        })
      } catch (error) {
        // A window with an earlier version of the app has it open, and sends what is in it.
        if (!(error instanceof DatabaseInUseError)) onError('taking over an older library', error)
      }
    }
  }

  async function takeOver(older: StoredLibrary): Promise<Outcome> {
    await takeOverFile(db, older, { userId, onError })
    // Of what comes from here on, the server has the rest.
    const outcome = older.damagedTables.size > 0 ? 'is set aside' : 'goes'
    // What can't come now, on a full disk for instance, comes from the server.
    const isShown = db.powersync.currentStatus.hasSynced || older.fileName !== fileNames.at(-1)
    if (!isShown) {
      await bringLibrary(db, older).catch((error) => onError('showing an older library', error))
    }
    if (older.damagedTables.size > 0) {
      const tables = [...older.damagedTables].join(', ')
      onError('reading an older library', new Error(`Not everything could be read of ${tables}.`))
    }
    return outcome
  }

  // The later ones may have taken over some of the others already.
  if (fileNames.length > 1) {
    await visitFiles(async (older) => {
      await adoptCarriedRecord(db, older)
      return 'stays'
    })
  }
  await visitFiles(takeOver)
}
