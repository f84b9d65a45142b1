import type { DatabasePlatform, WindowChoice } from '@fendles/client/database/openDatabaseFile'
import { wrapPowerSyncDatabase } from '@fendles/client/database/powersyncDatabase'
import { DatabaseInUseError, StorageUnavailableError } from '@fendles/client/database/storageErrors'
import { createConsoleLogger, LogLevels, PowerSyncDatabase, WASQLiteVFS } from '@powersync/web'

// The bundler can't follow the engine's own worker import, so the build copies the file here.
const WORKER = '/@powersync/worker.js'

/** A page that reloads needs a moment to let go of its files. */
const PATIENCE_MS = 3000
/** One that is asked for them may lie in the background, where browsers take their time. */
const TAKE_OVER_PATIENCE_MS = 10_000

export const databasePlatform: DatabasePlatform = {
  async openDatabase({ fileName, schema, ...windowChoice }) {
    await requireStorage()
    const release = await holdFile(fileName, windowChoice)
    const worker = new Worker(WORKER, { type: 'module' })
    const engine = new PowerSyncDatabase({
      schema,
      // Its warnings are of other windows, which never have the same file open.
      logger: createConsoleLogger({ minLevel: LogLevels.error }),
      database: {
        dbFilename: fileName,
        vfs: WASQLiteVFS.OPFSCoopSyncVFS,
        worker: () => worker,
        enableMultiTabs: false,
      },
    })
    try {
      await Promise.race([engine.init(), failureOf(worker)])
    } catch (error) {
      // The engine doesn't end a worker that failed, and that one would keep hold of the file.
      worker.terminate()
      release()
      throw error
    }
    return wrapPowerSyncDatabase(engine, { fileName, onClosed: release })
  },

  async listDatabaseFiles() {
    await requireStorage()
    return namesIn(await navigator.storage.getDirectory())
  },

  deleteDatabaseFile: (fileName) =>
    whileUnused(fileName, async () => {
      const folder = await navigator.storage.getDirectory()
      for (const name of await namesIn(folder)) {
        if (isPartOf(fileName, name)) await folder.removeEntry(name)
      }
    }),

  async renameDatabaseFile(fileName, newName) {
    const folder = await navigator.storage.getDirectory()
    for (const name of await namesIn(folder)) {
      if (!isPartOf(fileName, name)) continue
      const file = await folder.getFileHandle(name)
      await file.move(name.replace(fileName, newName))
    }
  },

  whileUnused,
}

/** The files that this window keeps from the others. */
const keptFiles = new Set<string>()

async function whileUnused<Result>(fileName: string, work: () => Promise<Result>): Promise<Result> {
  if (keptFiles.has(fileName)) return work()
  const release = await lock(lockOf(fileName), PATIENCE_MS).catch((error) => {
    throw error instanceof StorageUnavailableError ? new DatabaseInUseError(fileName) : error
  })
  keptFiles.add(fileName)
  try {
    return await work()
  } finally {
    keptFiles.delete(fileName)
    release()
  }
}

const lockOf = (fileName: string) => `fendles-file:${fileName}`

/** Without a network the worker may not load, and then the engine would wait for it for ever. */
function failureOf(worker: Worker): Promise<never> {
  return new Promise((_, reject) => {
    const detail = 'Part of Fendles did not load. Check your connection and try again.'
    const problem = { kind: 'engine_missing', detail }
    worker.addEventListener('error', () => reject(new StorageUnavailableError(problem)))
  })
}

declare global {
  interface FileSystemFileHandle {
    /** Every browser has it; TypeScript's list doesn't yet. */
    move(newName: string): Promise<void>
  }
}

function namesIn(folder: FileSystemDirectoryHandle): Promise<string[]> {
  return Array.fromAsync(folder.keys())
}

/** SQLite writes several files for one library. */
function isPartOf(fileName: string, name: string): boolean {
  return ['', '-journal', '-wal'].some((suffix) => name === fileName + suffix)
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
 * that was written is undone at the next opening; a second window would read on and keep it. That is
 * also why nobody takes the file away: the window that has it is asked to close it.
 */
async function holdFile(
  fileName: string,
  { takeOver, onWanted }: WindowChoice,
): Promise<() => void> {
  if (keptFiles.has(fileName)) return () => {}
  const name = lockOf(fileName)
  const windows = new BroadcastChannel(name)
  if (takeOver) windows.postMessage('wanted')
  try {
    const release = await lock(name, takeOver ? TAKE_OVER_PATIENCE_MS : PATIENCE_MS)
    windows.onmessage = () => onWanted?.()
    return () => {
      windows.close()
      release()
    }
  } catch (error) {
    windows.close()
    throw error
  }
}

function lock(name: string, patienceMs: number): Promise<() => void> {
  return new Promise((resolve, reject) => {
    navigator.locks
      .request(
        name,
        { signal: AbortSignal.timeout(patienceMs) },
        () => new Promise<void>((release) => resolve(release)),
      )
      .catch((error: Error) => {
        const detail = 'Your library is open in another window.'
        const isHeld = error.name === 'TimeoutError'
        reject(isHeld ? new StorageUnavailableError({ kind: 'held_by_other_tab', detail }) : error)
      })
  })
}
