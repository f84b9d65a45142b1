import { adoptCarriedRecord } from '../../database/adoptCarriedRecord'
import { writeClientState } from '../../database/clientState'
import { hasTable } from '../../database/hasTable'
import { isDamage } from '../../database/noticeDamage'
import type { DatabasePlatform } from '../../database/openDatabaseFile'
import type { LibraryDatabase } from '../../database/port'
import { DatabaseInUseError } from '../../database/storageErrors'
import { client_state } from '../../schema/deviceTables'
import { SCHEMA_VERSION, SET_ASIDE_PREFIX } from '../../schema/libraryFile'
import { aroundDamage } from './aroundDamage'
import { bringLibrary } from './bringLibrary'
import { isFileOf, readStoredFile, storedFilesOf } from './storedFiles'
import { forgetTakenPieces } from './takenPieces'
import { takeOverFile } from './takeOverFile'

export type StoredFilesOptions = {
  platform: DatabasePlatform
  userId: string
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
    work: (older: LibraryDatabase) => Promise<Outcome>,
  ): Promise<Outcome> {
    let isReadable = false
    try {
      return await readStoredFile(platform, fileName, async (older) => {
        // The app ended before it had made the tables.
        if (!(await hasTable(older, client_state.name))) return 'goes'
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

  async function visitFiles(work: (older: LibraryDatabase) => Promise<Outcome>): Promise<void> {
    for (const fileName of fileNames) {
      try {
        await platform.whileUnused(fileName, async () => {
          const outcome = await visit(fileName, work)
          if (outcome === 'stays') return
          if (outcome === 'goes') await platform.deleteDatabaseFile(fileName)
          else {
            await writeClientState(db, DAMAGED_FACT, fileName)
            await platform.renameDatabaseFile(fileName, SET_ASIDE_PREFIX + fileName)
          }
          await forgetTakenPieces(db, fileName)
        })
      } catch (error) {
        // A window with an earlier version of the app has it open, and sends what is in it.
        if (!(error instanceof DatabaseInUseError)) onError('taking over an older library', error)
      }
    }
  }

  async function takeOver(older: LibraryDatabase): Promise<Outcome> {
    let outcome: Outcome = 'goes'
    const readable = aroundDamage(older, (error) => {
      outcome = 'is set aside'
      onError('reading an older library', error)
    })
    await takeOverFile(db, readable, { userId, onError })
    // What can't come now, on a full disk for instance, comes from the server.
    const isShown = db.powersync.currentStatus.hasSynced || older.fileName !== fileNames.at(-1)
    if (!isShown) {
      await bringLibrary(db, older).catch((error) => onError('showing an older library', error))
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
