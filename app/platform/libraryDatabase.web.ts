import type { DatabasePlatform } from '@fendles/client/database/openDatabaseFile'
import { wrapPowerSyncDatabase } from '@fendles/client/database/powersyncDatabase'
import { StorageUnavailableError } from '@fendles/client/database/storageErrors'
import { PowerSyncDatabase, WASQLiteVFS } from '@powersync/web'

// The bundler can't follow the engine's own worker import, so the build copies the file here.
const WORKER = '/@powersync/worker.js'

/** A page that reloads needs a moment to let go of its files. */
const PATIENCE_MS = 3000

export const databasePlatform: DatabasePlatform = {
  async openDatabase({ fileName, schema }) {
    await requireStorage()
    const release = await holdFile(fileName)
    const engine = new PowerSyncDatabase({
      schema,
      database: { dbFilename: fileName, vfs: WASQLiteVFS.OPFSCoopSyncVFS, worker: WORKER },
      sync: { worker: WORKER },
    })
    return wrapPowerSyncDatabase(engine, { fileName, onClosed: release })
  },
}

/** Some private windows have none, and neither has a page without https. */
async function requireStorage(): Promise<void> {
  try {
    await navigator.storage.getDirectory()
  } catch {
    const detail = 'Your browser lets this page keep nothing. Try a window that is not private.'
    throw new StorageUnavailableError({ kind: 'blocked', detail })
  }
}

/**
 * Only one window at a time has a file open. When a window closes in the middle of a write, the half
 * that was written is undone at the next opening; a second window would read on and keep it.
 */
function holdFile(fileName: string): Promise<() => void> {
  return new Promise((resolve, reject) => {
    navigator.locks
      .request(
        `fendles-file:${fileName}`,
        { signal: AbortSignal.timeout(PATIENCE_MS) },
        () => new Promise<void>((release) => resolve(release)),
      )
      .catch((error: Error) => {
        const detail = 'Your library is open in another window.'
        const isHeld = error.name === 'TimeoutError'
        reject(isHeld ? new StorageUnavailableError({ kind: 'held_by_other_tab', detail }) : error)
      })
  })
}
