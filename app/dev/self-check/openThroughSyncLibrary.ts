import { Sql } from '@fendles/core/schema/sql'
import { column, Schema, Table } from '@powersync/common'
import { databasePlatform } from '../../base/platform/database/libraryDatabase'
import { SYNC_FILE } from './checkPort'
import { ADDON_VERSION_SQL } from './runNativeLibraryCheck'

export async function openThroughSyncLibrary(): Promise<string> {
  const schema = new Schema({ native_check: new Table({ name: column.text }) })
  const db = await databasePlatform.openDatabase({ fileName: SYNC_FILE, schema })
  try {
    await db.powersync.waitForReady()
    const row = await db.get<{ version: string }>(Sql`SELECT ${ADDON_VERSION_SQL}() AS version`)
    return row?.version ?? ''
  } finally {
    await db.close()
  }
}
