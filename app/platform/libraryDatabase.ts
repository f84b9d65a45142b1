import type { DatabasePlatform } from '@fendles/client/database/openDatabaseFile'
import { wrapPowerSyncDatabase } from '@fendles/client/database/powersyncDatabase'
import { PowerSyncDatabase } from '@powersync/react-native'

export const databasePlatform: DatabasePlatform = {
  async openDatabase({ fileName, schema }) {
    const engine = new PowerSyncDatabase({ schema, database: { dbFilename: fileName } })
    // The engine's own setting leaves the last changes in memory, where an empty battery takes them.
    await engine.execute('PRAGMA synchronous = FULL')
    return wrapPowerSyncDatabase(engine, { fileName })
  },
}
