import type { AccountId } from '@fendles/core/ids/recordId'
import { createTurns } from '@fendles/core/values/createTurns'
import { SIGNED_OUT_CODE } from '@fendles/core/wire/syncToken'
import { requireLibraryAccount } from '../database/accountStamp'
import { noticeDamage } from '../database/noticeDamage'
import { type DatabasePlatform, openDatabaseFile } from '../database/openDatabaseFile'
import type { LibraryDatabase } from '../database/port'
import { StorageUnavailableError } from '../database/storageErrors'
import { createFileProgress } from '../files/fileProgress'
import type { LibraryFiles } from '../files/libraryFiles'
import { noticeMadeFiles } from '../files/madeFiles'
import { OriginalNotKeptError } from '../files/originalNotKeptError'
import { closedNoteText } from '../note-text/noteTexts'
import { type Api, withAppBuild } from '../sync/api'
import type { Network } from '../sync/network'
import { createFetchTokenApi, SyncTokenError, withTokenTimeLimit } from '../sync/syncTokens'
import { runWrite } from '../writes/runWrite'
import type { Phase } from '../writes/writableLibrary'
import { claimLibrary } from './claimLibrary'
import type { LibraryClient } from './libraryClient'
import { createLiveReads } from './liveReads'
import { type RunningSession, startSession } from './startSession'
import { createStatusStore } from './statusStore'
import { findUnsentInStoredFiles } from './stored/findUnsentInStoredFiles'
import { takeOverStoredFiles } from './stored/takeOverStoredFiles'
import { countUnsent, findUnsentWork, joinUnsentWork, type UnsentApproval } from './unsentWork'
import { wipeLocalCopy } from './wipeLocalCopy'

type ClientOptions = {
  /** The account that this library belongs to. */
  userId: AccountId
  platform: DatabasePlatform
  files: LibraryFiles
  api: Api
  /** Whether `api` still speaks for the person of this library. Nothing is sent otherwise. */
  isSignedIn(): boolean
  network: Network
  /** Asks another window that has the library open to close it. */
  takeOver?: boolean
  /** How long the sync engine waits after a failure. */
  retryDelayMs?: number
  /** For release builds, which don't refuse a change because of a field that nobody declared. */
  dropUnknownFields?: boolean
  /** Hears of failures that nobody waits for. */
  onError(context: string, error: unknown): void
}

type OpenLibrary = {
  db: LibraryDatabase
  live: ReturnType<typeof createLiveReads>
  stopFollowing: () => void
}

/** Opens an account's library. Where the device can't keep one, the client is "unavailable". */
export async function openClient(options: ClientOptions): Promise<LibraryClient> {
  const { network, onError, retryDelayMs, dropUnknownFields } = options
  const api = withAppBuild(onlyWhileSignedIn(options))
  const tokens = withTokenTimeLimit(createFetchTokenApi(api))
  const files = noticeMadeFiles(options.files)
  const status = createStatusStore(network)
  const uploads = createFileProgress()
  const downloads = createFileProgress()
  // Opening, signing in and out, and closing each leave things as the next one expects them.
  const inTurn = createTurns()
  let phase: Phase = 'unavailable'
  let library: OpenLibrary | null = null
  let session: RunningSession | null = null
  const lastSaves = new Set<() => Promise<void>>()

  async function open(): Promise<void> {
    try {
      const file = await openDatabaseFile(options.platform, {
        userId: options.userId,
        takeOver: options.takeOver,
        onWanted: () =>
          void inTurn(giveUpFile).catch((error) => onError('closing the library', error)),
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

  async function giveUpFile(): Promise<void> {
    if (!library) return
    // First: closing may take a while, and nobody must write on in it.
    const detail = 'Your library is open in another window.'
    status.set({ storageProblem: { kind: 'held_by_other_tab', detail } })
    await closeLibrary('unavailable')
  }

  /** What can't be saved was reported by whoever wrote it. */
  async function saveLastWords(): Promise<void> {
    await Promise.allSettled([...lastSaves].map((save) => save()))
  }

  async function closeLibrary(next: Phase): Promise<void> {
    if (library) await saveLastWords()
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
    const duties = { tokens, status, uploads, downloads, retryDelayMs, onError }
    session = startSession({ userId, db, files, api, network, ...duties })
  }

  async function endSession(): Promise<void> {
    const ending = session
    session = null
    await ending?.stop()
  }

  /** Counts also what earlier versions of the app left behind, as far as it can't come here. */
  async function findAllUnsentWork(approved?: UnsentApproval) {
    const { db } = requireLibrary()
    await takeOverStoredFiles(db, options)
    const here = await findUnsentWork(db)
    const stored = await findUnsentInStoredFiles(options)
    return joinUnsentWork(here ? [here, ...stored] : stored, approved)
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
    live: (...question) => requireLibrary().live.read(...question),

    async write(write, ...args) {
      const { db } = requireLibrary()
      const userId = session?.userId
      if (!userId) throw new Error('Sign in before saving changes to this library.')
      const writeOwn: typeof write = async (context, ...given) => {
        await requireLibraryAccount(context.tx, userId)
        return write(context, ...given)
      }
      return runWrite(db, writeOwn, args, { userId, dropUnknownFields })
    },

    saveBeforeClosing(save) {
      lastSaves.add(save)
      return () => lastSaves.delete(save)
    },

    noteOpened: async (noteId) => session?.noteOpened(noteId) ?? 'offline',
    async keepOriginal(original) {
      if (session) return session.keepOriginal(original)
      throw new OriginalNotKeptError('The signed-in library is no longer available.')
    },
    openNoteText: (noteId) => session?.openNoteText(noteId) ?? closedNoteText(noteId),

    signIn: ({ discard } = {}) =>
      inTurn(async () => {
        const { db } = requireLibrary()
        await endSession()
        const result = await claimLibrary(db, options.userId, discard)
        if (result.result !== 'signed_in') return result
        // First, so that older changes reach the server before new ones.
        await takeOverStoredFiles(db, options)
        beginSession(options.userId)
        return result
      }),

    signOut: ({ discard } = {}) =>
      inTurn(async () => {
        const { db, live } = requireLibrary()
        // Otherwise nobody would be asked about the last words. What is being said comes among the typed.
        await saveLastWords()
        await session?.saveTyping()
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

    findUnsentWork: (approved) => inTurn(() => findAllUnsentWork(approved)),

    async flush() {
      await inTurn(async () => library && takeOverStoredFiles(library.db, options))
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

/** Somebody else may have signed in since: what this library sends would end up in theirs. */
function onlyWhileSignedIn({ api, isSignedIn }: ClientOptions): Api {
  return {
    ...api,
    async getHeaders() {
      const headers = await api.getHeaders()
      if (isSignedIn()) return headers
      throw new SyncTokenError('This device is signed out.', 401, SIGNED_OUT_CODE)
    },
  }
}
