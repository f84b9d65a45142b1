import { mkdtemp, readdir, rename, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import { createConsoleLogger, LogLevels } from '@powersync/common'
import { PowerSyncDatabase } from '@powersync/node'
import { writeStamp } from './accountStamp'
import { type DatabasePlatform, openDatabaseFile } from './openDatabaseFile'
import type { LibraryDatabase } from './port'
import { readerOf, wrapPowerSyncDatabase } from './powersyncDatabase'
import { buildSyncEngineSchema } from './syncEngineSchema'
import { withPhoneSqliteCheck } from './testPhoneSqlite'
import { openTestThread } from './testThreads'

export const TEST_USER = idFrom<AccountId>('0198c0de-0000-7000-8000-000000000001')

export type TestLibrary = LibraryDatabase & { folder: string }

/** Without a `folder`, the library file is in a temporary folder, which is deleted when the library closes. */
export async function openTestLibrary({
  folder,
  userId = TEST_USER,
}: {
  folder?: string
  userId?: AccountId
} = {}): Promise<TestLibrary> {
  const libraryFolder = folder ?? (await mkdtemp(join(tmpdir(), 'fendles-test-')))
  const platform: DatabasePlatform = {
    ...testPlatform(libraryFolder),
    openDatabase: async ({ fileName }) =>
      openLibraryFile(libraryFolder, fileName, async () => {
        if (folder === undefined) await rm(libraryFolder, { recursive: true, force: true })
      }),
  }
  const db = await openDatabaseFile(platform, { userId })
  await db.writeTransaction((tx) => writeStamp(tx, userId))
  return { ...db, folder: libraryFolder }
}

export function testPlatform(folder: string): DatabasePlatform {
  return {
    openDatabase: async ({ fileName }) => openLibraryFile(folder, fileName),
    async readDatabaseFile(fileName, { isDamaged }) {
      const file = new DatabaseSync(join(folder, fileName), { readOnly: true, defensive: false })
      if (isDamaged) file.exec('PRAGMA writable_schema = ON')
      const reader = readerOf(async (sql, params) => file.prepare(sql).all(...params))
      return { ...reader, close: async () => file.close() }
    },
    listDatabaseFiles: () => readdir(folder),
    async deleteDatabaseFile(fileName) {
      for (const suffix of SUFFIXES) await rm(join(folder, fileName + suffix), { force: true })
    },
    async renameDatabaseFile(fileName, newName) {
      const files = await readdir(folder)
      for (const suffix of SUFFIXES) {
        const isThere = files.includes(fileName + suffix)
        if (isThere) await rename(join(folder, fileName + suffix), join(folder, newName + suffix))
      }
    },
    whileUnused: (_fileName, work) => work(),
  }
}

const SUFFIXES = ['', '-wal', '-shm']

/** Opens a library file without creating or changing its tables. */
export function openLibraryFile(
  folder: string,
  fileName: string,
  onClosed?: () => Promise<void>,
): LibraryDatabase {
  const powersync = new PowerSyncDatabase({
    schema: buildSyncEngineSchema(),
    logger: createConsoleLogger({ minLevel: LogLevels.warn }),
    database: {
      dbFilename: fileName,
      dbLocation: folder,
      implementation: { type: 'node:sqlite' },
      readWorkerCount: 1,
      openWorker: openTestThread,
    },
  })
  reportChangedRows(powersync)
  const db = wrapPowerSyncDatabase(powersync, { fileName, onClosed })
  return {
    ...withPhoneSqliteCheck(db),
    execute: (sql, params) =>
      db.writeTransaction((tx) => withPhoneSqliteCheck(tx).execute(sql, params)),
    readTransaction: (work) => db.readTransaction((tx) => work(withPhoneSqliteCheck(tx))),
    writeTransaction: (work) => db.writeTransaction((tx) => work(withPhoneSqliteCheck(tx))),
  }
}

/** Runs each statement as a batch, because otherwise the engine's Node client doesn't report how many rows changed. */
function reportChangedRows(powersync: PowerSyncDatabase): void {
  const begin = powersync.writeTransaction.bind(powersync)
  powersync.writeTransaction = (work, options) =>
    begin((tx) => {
      const execute = (sql: string, params: unknown[] = []) => tx.executeBatch(sql, [params])
      const read = { getAll: tx.getAll.bind(tx), getOptional: tx.getOptional.bind(tx) }
      return work(Object.assign(Object.create(tx), read, { execute }))
    }, options)
}
