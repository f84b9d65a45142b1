import type { Schema } from '@powersync/common'
import { PowerSyncDatabase } from '@powersync/react-native'

/** Opens a library file through the sync engine. */
export function openLibraryDatabase(fileName: string, schema: Schema) {
  return new PowerSyncDatabase({ schema, database: { dbFilename: fileName } })
}
