import type { DatabasePlatform } from '@fendles/client/database/openDatabaseFile'
import type { ReadNow } from '@fendles/client/database/port'
import { readerOf, wrapPowerSyncDatabase } from '@fendles/client/database/powersyncDatabase'
import { type DB, open } from '@op-engineering/op-sqlite'
import { PowerSyncDatabase } from '@powersync/react-native'
import { Directory, File, Paths } from 'expo-file-system'

const folder = new Directory(Paths.document, 'libraries')
const location = decodeURI(folder.uri.replace('file://', ''))

const SUFFIXES = ['', '-wal', '-shm']

export const databasePlatform: DatabasePlatform = {
  async openDatabase({ fileName, schema }) {
    const database = { dbFilename: fileName, dbLocation: location }
    const engine = new PowerSyncDatabase({ schema, database })
    // With the engine's default setting, the latest changes could be lost if the phone turns off.
    await engine.execute('PRAGMA synchronous = FULL')
    const reader = openReader(fileName)
    return wrapPowerSyncDatabase(engine, {
      fileName,
      readNow: reader && readNowFrom(reader),
      onClosed: () => reader?.close(),
    })
  },

  async readDatabaseFile(fileName, { isDamaged }) {
    const file = open({ name: fileName, location, readOnly: true })
    // Lets SQLite continue after it found damage.
    if (isDamaged) await file.execute('PRAGMA writable_schema = ON')
    const reader = readerOf(async (sql, params) => (await file.execute(sql, params)).rows)
    return { ...reader, close: async () => file.close() }
  },

  async listDatabaseFiles() {
    return folder.exists ? folder.list().map(({ name }) => name) : []
  },

  async deleteDatabaseFile(fileName) {
    for (const file of filesOf(fileName)) file.delete()
  },

  async renameDatabaseFile(fileName, newName) {
    for (const file of filesOf(fileName)) {
      file.moveSync(new File(folder, file.name.replace(fileName, newName)), { overwrite: true })
    }
  },

  // Needs no lock, because on a phone the app has only one window.
  whileUnused: (_fileName, work) => work(),
}

function filesOf(fileName: string): File[] {
  return SUFFIXES.map((suffix) => new File(folder, fileName + suffix)).filter(
    ({ exists }) => exists,
  )
}

/** Opens the file a second time for synchronous reads, which the engine doesn't support. */
function openReader(fileName: string): DB | undefined {
  try {
    return open({ name: fileName, location, readOnly: true })
  } catch {
    return undefined // Screens then wait for the engine.
  }
}

function readNowFrom(reader: DB): ReadNow {
  return (sql, params) => {
    try {
      return reader.executeSync(sql, [...params]).rows as ReturnType<ReadNow>
    } catch {
      return null
    }
  }
}
