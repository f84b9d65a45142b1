import { getDylibPath, open } from '@op-engineering/op-sqlite'
import { NativeModules, Platform } from 'react-native'
import { databasePlatform } from '../../base/platform/database/libraryDatabase'
import { type CheckPort, DIRECT_FILE, SYNC_FILE } from './checkPort'
import { openThroughSyncLibrary } from './openThroughSyncLibrary'

const isIphone = Platform.OS === 'ios'

export const thisDevice: CheckPort = {
  platform: isIphone ? 'ios' : 'android',

  async openConnection() {
    open({ name: DIRECT_FILE }).delete()
    const file = open({ name: DIRECT_FILE })
    return {
      execute: async (sql, params) => (await file.execute(sql, params)).rows,
      loadAddon() {
        const path = isIphone
          ? getDylibPath('co.powersync.sqlitecore', 'powersync-sqlite-core')
          : 'libpowersync'
        file.loadExtension(path, 'sqlite3_powersync_init')
      },
      dispose: async () => file.delete(),
    }
  },

  openThroughSyncLibrary,

  async removeScratchFiles() {
    // Without SQLite in the build, there are no files to delete.
    if (!NativeModules.OPSQLite) return
    open({ name: DIRECT_FILE }).delete()
    await databasePlatform.deleteDatabaseFile(SYNC_FILE)
  },
}
