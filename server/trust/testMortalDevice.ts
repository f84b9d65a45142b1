import type { DatabasePlatform } from '@fendles/client/database/openDatabaseFile'
import type { LibraryDatabase, LibraryTransaction } from '@fendles/client/database/port'
import { testPlatform } from '@fendles/client/database/testLibrary'
import { testFiles } from '@fendles/client/files/testFiles'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openClient } from '@fendles/client/library/openClient'
import { databaseFileName, earlierFileName } from '@fendles/client/schema/libraryFile'
import type { AccountId } from '@fendles/core/ids/recordId'
import type { TestPerson, TestServer } from '../testServer'

/** A device on which the app can end at any step. */
export function openMortalDevice(folder: string) {
  let stepsLeft = Number.POSITIVE_INFINITY

  function step(): void {
    stepsLeft -= 1
    if (stepsLeft <= 0) throw new TypeError('The app has ended.')
  }

  const disk = testPlatform(folder)
  const platform: DatabasePlatform = {
    ...disk,
    async deleteDatabaseFile(fileName) {
      step()
      await disk.deleteDatabaseFile(fileName)
    },
    async openDatabase(file) {
      return mortalDatabase(await disk.openDatabase(file), step)
    },
  }

  const files = testFiles(folder)

  return {
    isOver: () => stepsLeft <= 0,
    endAfter(steps: number): void {
      stepsLeft = steps
    },

    openLibrary({ url }: TestServer, { userId, getHeaders }: TestPerson): Promise<LibraryClient> {
      return openClient({
        userId,
        platform,
        files: {
          ...files,
          async write(...given) {
            step()
            await files.write(...given)
          },
        },
        api: {
          baseUrl: url,
          getHeaders,
          async fetch(...request) {
            step()
            return fetch(...request)
          },
        },
        isSignedIn: () => true,
        network: { isOnline: () => true, subscribe: () => () => {} },
        retryDelayMs: 50,
        onError: () => {},
      })
    },

    /**
     * Renames the library's file, as happens after an app update with different tables, or before a damaged library
     * is downloaded again.
     */
    async setLibraryAside(userId: AccountId): Promise<void> {
      const fileName = databaseFileName(userId)
      await disk.renameDatabaseFile(fileName, earlierFileName(fileName))
    },
  }
}

/** Calls `step` before each statement and commit. If `step` throws, nothing more is written. */
export function mortalDatabase(db: LibraryDatabase, step: () => void): LibraryDatabase {
  const mortal = (tx: LibraryTransaction): LibraryTransaction => ({
    async getAll(sql, params) {
      step()
      return tx.getAll(sql, params)
    },
    async get(sql, params) {
      step()
      return tx.get(sql, params)
    },
    async execute(sql, params) {
      step()
      return tx.execute(sql, params)
    },
  })
  return {
    ...db,
    ...mortal(db),
    readTransaction: (work) => db.readTransaction((tx) => work(mortal(tx))),
    writeTransaction: (work) =>
      db.writeTransaction(async (tx) => {
        const result = await work(mortal(tx))
        step()
        return result
      }),
  }
}
