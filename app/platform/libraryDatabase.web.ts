import type { Schema } from '@powersync/common'
import { PowerSyncDatabase, WASQLiteVFS } from '@powersync/web'

// The bundler can't follow the engine's own worker import, so the build copies the file here.
const WORKER = '/@powersync/worker.js'

/** Opens a library file through the sync engine. */
export function openLibraryDatabase(fileName: string, schema: Schema) {
  return new PowerSyncDatabase({
    schema,
    database: { dbFilename: fileName, vfs: WASQLiteVFS.OPFSCoopSyncVFS, worker: WORKER },
    sync: { worker: WORKER },
  })
}
