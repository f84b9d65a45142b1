import type { LibraryTransaction } from '@fendles/client/database/port'
import { testPlatform } from '@fendles/client/database/testLibrary'
import type { StoredFilesPlatform } from '@fendles/client/library/stored/storedFiles'

/** A device on which the app can end in the middle of everything. */
export function openMortalDevice(folder: string) {
  let stepsLeft = Number.POSITIVE_INFINITY

  function step(): void {
    stepsLeft -= 1
    if (stepsLeft <= 0) throw new TypeError('The app has ended.')
  }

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

  const platform: StoredFilesPlatform = {
    ...testPlatform(folder),
    async deleteDatabaseFile(fileName) {
      step()
      await testPlatform(folder).deleteDatabaseFile(fileName)
    },
    async openDatabase(file) {
      const db = await testPlatform(folder).openDatabase(file)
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
    },
  }

  return {
    platform,
    /** Belongs before whatever a test does beside the database. */
    step,
    isOver: () => stepsLeft <= 0,
    endAfter(steps: number): void {
      stepsLeft = steps
    },
  }
}
