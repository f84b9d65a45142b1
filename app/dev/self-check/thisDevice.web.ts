import { createConsoleLogger, LogLevels, WASQLiteOpenFactory, WASQLiteVFS } from '@powersync/web'
import { databasePlatform } from '../../base/platform/database/libraryDatabase'
import { type CheckPort, DIRECT_FILE, SYNC_FILE } from './checkPort'
import { openThroughSyncLibrary } from './openThroughSyncLibrary'

type Row = Record<string, unknown>

export const thisDevice: CheckPort = {
  platform: 'web',

  async openConnection() {
    await databasePlatform.deleteDatabaseFile(DIRECT_FILE)
    const file = new WASQLiteOpenFactory({
      logger: createConsoleLogger({ minLevel: LogLevels.error }),
      open: {
        dbFilename: DIRECT_FILE,
        vfs: WASQLiteVFS.OPFSCoopSyncVFS,
        worker: () => new Worker('/@powersync/worker.js', { type: 'module' }),
        enableMultiTabs: false,
      },
    }).openDB()
    return {
      execute: async (sql, params) => (await file.execute<Row>(sql, params)).array,
      loadAddon() {},
      dispose: async () => file.close(),
    }
  },

  openThroughSyncLibrary,

  async removeScratchFiles() {
    for (const file of [DIRECT_FILE, SYNC_FILE]) await databasePlatform.deleteDatabaseFile(file)
  },
}
