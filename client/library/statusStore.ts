import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import type { SyncStatus } from '@powersync/common'
import { isStoreFailure } from '../database/completeness'
import type { LibraryDatabase } from '../database/port'
import type { StorageProblem } from '../database/storageErrors'
import type { Network } from '../sync/network'
import type { SyncProblem } from '../sync/syncProblem'
import { countUnsent, NOTHING_UNSENT, UNSENT_TABLES, type UnsentCounts } from './unsentWork'

/** Everything that the client knows of itself, for the parts of the app that show it. */
export type LibraryStatus = {
  /**
   * Why there is no library here: of kind "held_by_other_tab" when another window has it, "damaged"
   * when the file can't be read any more.
   */
  storageProblem: StorageProblem | null
  /** Whether the device has a network. */
  network: 'online' | 'offline'
  /** Whether the sync stream stands. */
  connection: 'online' | 'connecting' | 'offline'
  /** Why the library isn't in step, though there is a network. */
  trouble: SyncTrouble | null
  /** For how many whole minutes the server has left changes unanswered. */
  serverSilentMinutes: number | null
  /** Everything that the account has was downloaded once. */
  firstLoadComplete: boolean
  /** How far the first download is, from 0 to 1; null while nobody can tell. */
  firstLoadProgress: number | null
  /** When this device last had all that the server has, in milliseconds since 1970. */
  lastSyncedAt: number | null
  searchIndex: 'not_built' | 'building' | 'ready'
  unsent: UnsentCounts
}

export type SyncTrouble = {
  /** "store": this device can't keep what comes. */
  kind: SyncProblem['kind'] | 'store'
  detail: string
}

/** `failure`: why the last try failed. The engine forgets it as it begins the next one. */
type CutOff = { since: number; failure: string | null }

/** What the parts of the client find out, each for itself. */
type Findings = Pick<LibraryStatus, 'storageProblem' | 'searchIndex'> & {
  /** From the last time that the client asked for a sync token. */
  tokenProblem: SyncProblem | null
  /** Since when the server has left changes unanswered, in milliseconds since 1970. */
  silentSince: number | null
}

/** Many changes in a row are counted together. */
const RECOUNT_MS = 50
const MINUTE_MS = 60_000
/** The engine tries again every few seconds. A cut that heals by then is nobody's concern. */
const SHORT_CUT_MS = 3000

export type StatusStore = ReturnType<typeof createStatusStore>

export function createStatusStore(network: Network) {
  let findings: Findings = {
    storageProblem: null,
    searchIndex: 'not_built',
    tokenProblem: null,
    silentSince: null,
  }
  let db: LibraryDatabase | null = null
  let unsent = NOTHING_UNSENT
  /** While there is a network, but no sync stream. */
  let cutOff: CutOff | null = null
  const snapshot = createWatchedValue(read())
  const stopNetwork = network.subscribe(publish)
  const clock = setInterval(() => findings.silentSince !== null && publish(), MINUTE_MS)

  function read(): LibraryStatus {
    const { storageProblem, searchIndex, tokenProblem, silentSince } = findings
    const engine = db?.powersync.currentStatus
    const isOnline = network.isOnline()
    const isFollowed = engine !== undefined && isFollowing(engine)
    const isCutOff = isOnline && engine !== undefined && !isFollowed
    const failure = engine?.downloadError?.message ?? cutOff?.failure ?? null
    cutOff = isCutOff ? { since: cutOff?.since ?? Date.now(), failure } : null
    return {
      storageProblem,
      network: isOnline ? 'online' : 'offline',
      connection: isFollowed ? 'online' : engine?.connecting ? 'connecting' : 'offline',
      trouble: isOnline ? (tokenProblem ?? (engine ? troubleOf(engine, cutOff) : null)) : null,
      serverSilentMinutes: silentSince && Math.floor((Date.now() - silentSince) / MINUTE_MS),
      firstLoadComplete: engine?.hasSynced === true,
      firstLoadProgress: engine?.downloadProgress?.downloadedFraction ?? null,
      lastSyncedAt: engine?.lastSyncedAt?.getTime() ?? null,
      searchIndex,
      unsent,
    }
  }

  /** The engine reports far more changes than anybody can see. */
  function publish(): void {
    const next = read()
    if (JSON.stringify(next) !== JSON.stringify(snapshot.get())) snapshot.set(next)
  }

  return {
    getSnapshot: snapshot.get,
    subscribe: snapshot.subscribe,

    set(found: Partial<Findings>): void {
      findings = { ...findings, ...found }
      publish()
    },

    /** Also tells of this library, until the returned function is called. */
    follow(library: LibraryDatabase): () => void {
      db = library
      let recount: ReturnType<typeof setTimeout> | undefined
      async function count() {
        recount = undefined
        const counts = await countUnsent(library).catch(() => unsent)
        if (db !== library) return
        unsent = counts
        publish()
      }
      const stops = [
        library.powersync.registerListener({ statusChanged: publish }),
        library.onChange(UNSENT_TABLES, () => {
          recount ??= setTimeout(count, RECOUNT_MS)
        }),
        () => clearTimeout(recount),
      ]
      void count()
      return () => {
        for (const stop of stops) stop()
        db = null
        unsent = NOTHING_UNSENT
        publish()
      }
    },

    dispose(): void {
      stopNetwork()
      clearInterval(clock)
    },
  }
}

/**
 * Whether the server's stream brings anything. A hotel's sign-in page counts as a connection until the
 * engine reads it, and the failure before that stays until the server has brought something again.
 */
function isFollowing({ connected, downloadError, downloading }: SyncStatus): boolean {
  return connected && (downloadError === undefined || downloading)
}

/** By name, because the classes are lost between threads. */
const SIGNED_OUT = 'PushSignedOutError'
const SERVER_FAILURES = ['PushHttpError', 'PushResponseError', SIGNED_OUT]

function troubleOf(engine: SyncStatus, cutOff: CutOff | null): SyncTrouble | null {
  const { downloadError, uploadError } = engine
  const isServers = uploadError && SERVER_FAILURES.includes(uploadError.name)
  const ownFailures = isServers ? [downloadError] : [downloadError, uploadError]
  const storeFailure = ownFailures.find((failure) => isStoreFailure(failure?.message))
  if (storeFailure) return { kind: 'store', detail: storeFailure.message }
  if (cutOff?.failure && Date.now() - cutOff.since > SHORT_CUT_MS) {
    return { kind: 'unreachable', detail: cutOff.failure }
  }
  if (!isServers) return null
  const kind = uploadError.name === SIGNED_OUT ? 'refused' : 'server'
  return { kind, detail: uploadError.message }
}
