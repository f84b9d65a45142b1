import type { DatabasePlatform, WindowChoice } from '@fendles/client/database/openDatabaseFile'
import { readerOf, wrapPowerSyncDatabase } from '@fendles/client/database/powersyncDatabase'
import { readTogether } from '@fendles/client/database/readTogether'
import { DatabaseInUseError, StorageUnavailableError } from '@fendles/client/database/storageErrors'
import {
  createConsoleLogger,
  LogLevels,
  PowerSyncDatabase,
  WASQLiteOpenFactory,
  WASQLiteVFS,
} from '@powersync/web'
import { INSECURE_PAGE } from './insecurePage'
import { localTypingBackup } from './localTypingBackup.web'

// The bundler can't resolve the engine's own worker import, so the build copies the worker to this path.
const WORKER = '/@powersync/worker.js'

/** After a reload, the previous page needs a moment to release its files. */
const LOCK_TIMEOUT_MS = 3000
/**
 * A window that is asked to release a file may be in the background, where browsers slow everything down. If this
 * timeout is too short, the person has to ask again.
 */
const TAKE_OVER_TIMEOUT_MS = 30_000
/** Long enough for the engine's half a megabyte on a slow connection. */
const ENGINE_TIMEOUT_MS = 120_000
const RETRY_INTERVAL_MS = 50
const IS_HELD = /database is locked|unable to open database/

export const databasePlatform: DatabasePlatform = {
  async openDatabase({ fileName, schema, ...windowChoice }) {
    const release = await holdFile(fileName, windowChoice)
    const { worker, failure } = takeWorker()
    const engine = new PowerSyncDatabase({ schema, logger, database: sqliteIn(worker, fileName) })
    try {
      await Promise.race([engine.init(), failure])
    } catch (error) {
      // The engine doesn't stop a failed worker, which would keep the file locked.
      worker.terminate()
      release()
      throw error
    }
    const statements = readTogether(engine)
    const typingBackup = localTypingBackup(fileName)
    return wrapPowerSyncDatabase(engine, { fileName, statements, typingBackup, onClosed: release })
  },

  async readDatabaseFile(fileName, { isDamaged }) {
    const release = await holdFile(fileName, {})
    const { worker, failure } = takeWorker()
    // The engine checks a file when opening it and rejects a damaged one. So it opens an empty database, and the file
    // is attached with SQL.
    const open = sqliteIn(worker, ':memory:')
    const sqlite = new WASQLiteOpenFactory({ open, logger }).openDB()
    async function attach(): Promise<void> {
      const end = performance.now() + LOCK_TIMEOUT_MS
      if (isDamaged) await sqlite.execute('PRAGMA writable_schema = ON')
      while (!(await tryToAttach())) {
        if (performance.now() > end)
          throw isDamaged ? new DatabaseInUseError(fileName) : unreadable()
        await new Promise((resolve) => setTimeout(resolve, RETRY_INTERVAL_MS))
      }
    }
    /** Returns false if the previous worker still has the file open, or if the file's schema is damaged. */
    async function tryToAttach(): Promise<boolean> {
      try {
        await sqlite.execute('ATTACH ? AS stored', [fileName])
        return true
      } catch (error) {
        if (IS_HELD.test(String(error))) return false
        throw error
      }
    }
    try {
      await Promise.race([attach(), failure])
    } catch (error) {
      worker.terminate()
      release()
      throw error
    }
    async function close(): Promise<void> {
      await sqlite.close()
      release()
    }
    const reader = readerOf((sql, params) => sqlite.getAll(sql, params))
    return { ...reader, typingBackup: localTypingBackup(fileName), close }
  },

  listDatabaseFiles: async () => namesIn(await requireStorage()),

  deleteDatabaseFile: (fileName) =>
    whileUnused(fileName, async () => {
      const folder = await navigator.storage.getDirectory()
      for (const name of await namesIn(folder)) {
        if (isPartOf(fileName, name)) await folder.removeEntry(name)
      }
      const backup = localTypingBackup(fileName)
      for (const [name] of backup.entries()) backup.delete(name)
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

// Hides the engine's warnings about several windows using the same file, which can't happen here.
const logger = createConsoleLogger({ minLevel: LogLevels.error })

function sqliteIn(worker: Worker, dbFilename: string) {
  const vfs = WASQLiteVFS.OPFSCoopSyncVFS
  return { dbFilename, vfs, worker: () => worker, enableMultiTabs: false }
}

/** SQLite returns the same error for a file with a damaged schema and for one in use. */
const unreadable = () => new Error('The database disk image is malformed, or in use.')

/** Files locked by `whileUnused`. The work it runs can open them without waiting for the same lock. */
const lockedFiles = new Set<string>()

async function whileUnused<Result>(fileName: string, work: () => Promise<Result>): Promise<Result> {
  if (lockedFiles.has(fileName)) return work()
  const release = await lock(lockOf(fileName), LOCK_TIMEOUT_MS).catch((error) => {
    throw error instanceof StorageUnavailableError ? new DatabaseInUseError(fileName) : error
  })
  lockedFiles.add(fileName)
  try {
    return await work()
  } finally {
    lockedFiles.delete(fileName)
    release()
  }
}

const lockOf = (fileName: string) => `fendles-file:${fileName}`

type StartedWorker = {
  worker: Worker
  /**
   * Rejects if the worker fails to load, for example without a network. The engine itself would
   * wait forever.
   */
  failure: Promise<never>
}

/** Started immediately, while the app is still finding out which library to open. */
let firstWorker: StartedWorker | null = startWorker()
// If this worker fails to load, the next attempt to open a library starts a new one.
firstWorker.failure.catch(() => {
  firstWorker = null
})

function takeWorker(): StartedWorker {
  const { worker, failure } = firstWorker ?? startWorker()
  firstWorker = null
  // If the connection dies during the download, browsers report no error. The worker sends its first message once it has
  // opened a file.
  const timeout = new Promise<never>((_, reject) => {
    const timer = setTimeout(() => {
      // Other dead downloads, such as fonts, could take up all connections that browsers allow, and block the next attempt.
      window.stop()
      reject(engineMissing())
    }, ENGINE_TIMEOUT_MS)
    for (const event of ['message', 'error']) {
      worker.addEventListener(event, () => clearTimeout(timer), { once: true })
    }
  })
  return { worker, failure: Promise.race([failure, timeout]) }
}

function startWorker(): StartedWorker {
  const worker = new Worker(WORKER, { type: 'module' })
  const failure = new Promise<never>((_, reject) => {
    worker.addEventListener('error', () => reject(engineMissing()))
  })
  failure.catch(() => {}) // It may reject before it is awaited.
  return { worker, failure }
}

function engineMissing(): StorageUnavailableError {
  const detail = 'Part of Fendles did not load. Check your connection and try again.'
  return new StorageUnavailableError({ kind: 'engine_missing', detail })
}

declare global {
  interface FileSystemFileHandle {
    /** Supported by all browsers, but missing from TypeScript's types. */
    move(newName: string): Promise<void>
  }
}

function namesIn(folder: FileSystemDirectoryHandle): Promise<string[]> {
  return Array.fromAsync(folder.keys())
}

function isPartOf(fileName: string, name: string): boolean {
  return ['', '-journal', '-wal'].some((suffix) => name === fileName + suffix)
}

/**
 * Throws if the browser gives pages no file system, as in some private windows and without HTTPS. Only
 * `listDatabaseFiles` checks this, because the app always lists the files before it opens one.
 */
async function requireStorage(): Promise<FileSystemDirectoryHandle> {
  try {
    return await navigator.storage.getDirectory()
  } catch {
    const detail =
      INSECURE_PAGE ?? 'Your browser lets this page keep nothing. Try a window that is not private.'
    throw new StorageUnavailableError({ kind: 'blocked', detail })
  }
}

/**
 * Locks the file, because only one window may have it open. If one of two windows closed during a
 * write, the other would build on the incomplete data, which is only rolled back when the file is
 * opened. So `takeOver` doesn't force the lock, but asks the other window to close the file.
 */
async function holdFile(
  fileName: string,
  { takeOver, onWanted }: WindowChoice,
): Promise<() => void> {
  if (lockedFiles.has(fileName)) return () => {}
  const name = lockOf(fileName)
  const windows = new BroadcastChannel(name)
  let isHeld = false
  let isWanted = false
  // Another window asks for the file only once, possibly before this window has opened it.
  windows.onmessage = () => {
    isWanted = true
    if (isHeld) onWanted?.()
  }
  if (takeOver) windows.postMessage('wanted')
  try {
    const release = await lock(name, takeOver ? TAKE_OVER_TIMEOUT_MS : LOCK_TIMEOUT_MS)
    isHeld = true
    if (isWanted) onWanted?.()
    return () => {
      windows.close()
      release()
    }
  } catch (error) {
    windows.close()
    throw error
  }
}

function lock(name: string, timeoutMs: number): Promise<() => void> {
  return new Promise((resolve, reject) => {
    navigator.locks
      .request(
        name,
        { signal: AbortSignal.timeout(timeoutMs) },
        () => new Promise<void>((release) => resolve(release)),
      )
      .catch((error: Error) => {
        const detail = 'Your library is open in another window.'
        const isHeld = error.name === 'TimeoutError'
        reject(isHeld ? new StorageUnavailableError({ kind: 'held_by_other_tab', detail }) : error)
      })
  })
}
