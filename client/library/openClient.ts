import type { AccountId } from '@fendles/core/ids/recordId'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { requireLibraryAccount } from '../database/accountStamp'
import { noticeDamage } from '../database/noticeDamage'
import { type DatabasePlatform, openDatabaseFile } from '../database/openDatabaseFile'
import type { LibraryDatabase } from '../database/port'
import { StorageUnavailableError } from '../database/storageErrors'
import { rememberCreatedFiles } from '../files/createdFiles'
import { FileNotSentError } from '../files/fileNotSentError'
import { createFileProgress } from '../files/fileProgress'
import type { LibraryFiles } from '../files/libraryFiles'
import { OriginalUnavailableError } from '../files/originalUnavailableError'
import { closedNoteText } from '../note-text/noteTexts'
import { type Api, withAppBuild } from '../sync/api'
import type { Network } from '../sync/network'
import {
  createFetchTokenApi,
  SyncTokenError,
  TOKEN_WRONG_PERSON,
  withTokenTimeLimit,
} from '../sync/syncTokens'
import { runWrite } from '../writes/runWrite'
import type { Phase } from '../writes/writableLibrary'
import { claimLibrary } from './claimLibrary'
import type { LibraryClient } from './libraryClient'
import { createLiveReads } from './liveReads'
import { restoreTyping } from './restoreTyping'
import { type RunningSession, startSession } from './startSession'
import { createStatusStore } from './statusStore'
import { findUnsentInStoredFiles } from './stored/findUnsentInStoredFiles'
import { migrateStoredFiles } from './stored/migrateStoredFiles'
import { countUnsent, findUnsentWork, joinUnsentWork, type UnsentApproval } from './unsentWork'
import { wipeLocalCopy } from './wipeLocalCopy'

type ClientOptions = {
  userId: AccountId
  platform: DatabasePlatform
  files: LibraryFiles
  api: Api
  /** Whether `api` is still signed in as the owner of this library. If not, nothing is sent. */
  isSignedIn(): boolean
  network: Network
  /** Asks another window that has the library open to close it. */
  takeOver?: boolean
  retryDelayMs?: number
  /** For release builds, which ignore undeclared fields instead of refusing the change. */
  dropUnknownFields?: boolean
  /** Reports failures that no caller waits for. */
  onError(context: string, error: unknown): void
}

type OpenLibrary = {
  db: LibraryDatabase
  live: ReturnType<typeof createLiveReads>
  stopFollowing: () => void
}

/** Opens the library. If its storage is unavailable, the client's phase is "unavailable". */
export async function openClient(options: ClientOptions): Promise<LibraryClient> {
  const { network, onError, retryDelayMs, dropUnknownFields } = options
  const api = withAppBuild(onlyWhileSignedIn(options))
  const tokens = withTokenTimeLimit(createFetchTokenApi(api))
  const files = rememberCreatedFiles(options.files)
  const status = createStatusStore(network)
  const uploads = createFileProgress()
  const downloads = createFileProgress()
  // Opening, signing in, signing out and closing run one after the other.
  const inTurn = createSerialQueue()
  let phase: Phase = 'unavailable'
  let library: OpenLibrary | null = null
  let session: RunningSession | null = null
  const savesBeforeClosing = new Set<() => Promise<void>>()

  async function open(): Promise<void> {
    try {
      const file = await openDatabaseFile(options.platform, {
        userId: options.userId,
        takeOver: options.takeOver,
        onWanted: () =>
          void inTurn(closeForOtherWindow).catch((error) => onError('closing the library', error)),
      })
      const db = noticeDamage(file, (detail) =>
        status.set({ storageProblem: { kind: 'damaged', detail } }),
      )
      library = { db, live: createLiveReads(db), stopFollowing: status.follow(db) }
      phase = 'ready'
      status.set({ storageProblem: null })
    } catch (error) {
      if (!(error instanceof StorageUnavailableError)) throw error
      status.set({ storageProblem: error.problem })
    }
  }

  async function closeForOtherWindow(): Promise<void> {
    if (!library) return
    // Update the status first, so that the person stops writing. Closing may take a while.
    const detail = 'Your library is open in another window.'
    status.set({ storageProblem: { kind: 'held_by_other_tab', detail } })
    await closeLibrary('unavailable')
  }

  async function saveTyping(): Promise<void> {
    if (!library) return
    const saves = await Promise.allSettled([...savesBeforeClosing].map((save) => save()))
    await session?.saveTyping()
    for (const save of saves) if (save.status === 'rejected') throw save.reason
  }

  async function closeLibrary(next: Phase): Promise<void> {
    // Failures are reported by the save functions themselves.
    await saveTyping().catch(() => {})
    const closing = library
    phase = next
    library = null
    await endSession()
    closing?.stopFollowing()
    await closing?.db.close()
  }

  function requireLibrary(): OpenLibrary {
    if (library) return library
    throw new Error('The library on this device is not open.')
  }

  function beginSession(userId: AccountId): void {
    const { db } = requireLibrary()
    const rest = { tokens, status, uploads, downloads, retryDelayMs, onError }
    session = startSession({ userId, db, files, api, network, ...rest })
  }

  async function endSession(): Promise<void> {
    const ending = session
    session = null
    await ending?.stop()
  }

  /** Also counts work in files of earlier app versions that can't be migrated yet. */
  async function findAllUnsentWork(approved?: UnsentApproval) {
    const { db } = requireLibrary()
    await migrateStoredFiles(db, options)
    const inLibrary = await findUnsentWork(db)
    const inStoredFiles = await findUnsentInStoredFiles(options)
    return joinUnsentWork(inLibrary ? [inLibrary, ...inStoredFiles] : inStoredFiles, approved)
  }

  await inTurn(open).catch((error) => {
    status.dispose()
    throw error
  })

  return {
    get phase() {
      return phase
    },
    get userId() {
      return session?.userId ?? null
    },
    get db() {
      return requireLibrary().db
    },
    status,
    files,
    uploads,
    downloads,
    live: (...query) => requireLibrary().live.read(...query),

    async write(write, ...args) {
      const { db } = requireLibrary()
      const userId = session?.userId
      if (!userId) throw new Error('Sign in before saving changes to this library.')
      const writeIfOwner: typeof write = async (context, ...given) => {
        await requireLibraryAccount(context.tx, userId)
        return write(context, ...given)
      }
      return runWrite(db, writeIfOwner, args, { userId, dropUnknownFields })
    },

    saveBeforeClosing(save) {
      savesBeforeClosing.add(save)
      return () => savesBeforeClosing.delete(save)
    },

    onError,

    noteOpened: async (noteId) => session?.noteOpened(noteId) ?? 'offline',
    async downloadOriginal(original) {
      if (session) return session.downloadOriginal(original)
      throw new OriginalUnavailableError('The signed-in library is no longer available.')
    },
    async fetchPastedFile(file) {
      if (session) return session.fetchPastedFile(file)
      throw new FileNotSentError('signedOut')
    },
    openNoteText: (noteId) => session?.openNoteText(noteId) ?? closedNoteText(noteId),

    signIn: ({ discard } = {}) =>
      inTurn(async () => {
        const { db } = requireLibrary()
        await endSession()
        const result = await claimLibrary(db, options.userId, discard)
        if (result.result !== 'signed_in') return result
        // Migrate the files of earlier app versions first, so that their changes reach the server
        // before newer ones.
        await migrateStoredFiles(db, options)
        await restoreTyping(db, { ...options, typingBackup: db.typingBackup })
        beginSession(options.userId)
        return result
      }),

    signOut: ({ discard } = {}) =>
      inTurn(async () => {
        const { db, live } = requireLibrary()
        // Save what was just typed or dictated, so that it is counted as unsent work.
        await saveTyping()
        const unsentWork = await findAllUnsentWork(discard)
        if (unsentWork) return { result: 'unsent', ...unsentWork }
        await endSession()
        const newerWork = await wipeLocalCopy(db, discard)
        if (newerWork) {
          beginSession(options.userId)
          return { result: 'unsent', ...newerWork }
        }
        live.forgetResults()
        return { result: 'signed_out' }
      }),

    send: async (opIds) => session?.send(opIds),

    saveTyping,

    findUnsentWork: (approved) => inTurn(() => findAllUnsentWork(approved)),

    async flush() {
      await inTurn(async () => library && migrateStoredFiles(library.db, options))
      await session?.send()
      return countUnsent(requireLibrary().db)
    },

    reconnect: async () => session?.reconnect(),

    close: () =>
      inTurn(async () => {
        status.dispose()
        await closeLibrary('closed')
      }),
  }
}

/**
 * Rejects requests once the owner has signed out. If someone else has signed in, this library's changes would end up in
 * their account.
 */
function onlyWhileSignedIn({ api, isSignedIn }: ClientOptions): Api {
  return {
    ...api,
    async getHeaders() {
      // Without a token, nothing is sent. So this fails in the same way as `fetch` without a connection.
      const headers = await api.getHeaders().catch((cause) => {
        throw new TypeError(String(cause), { cause })
      })
      if (isSignedIn()) return headers
      throw new SyncTokenError('This library’s owner is signed out.', 401, TOKEN_WRONG_PERSON)
    },
  }
}
