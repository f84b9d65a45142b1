import { NEWEST_ENTRY_SQL } from '../schema/uploadQueue'
import { type CheckpointOptions, requestCheckpoint } from './checkpointRequests'
import type { LibrarySession, LibraryWorker } from './libraryWorker'
import { createPacedWork } from './pacedWork'
import { withTimeLimit } from './withTimeLimit'

type WatchOptions = CheckpointOptions &
  Pick<LibrarySession, 'network' | 'signal'> & {
    reconnect(): void
    pace?: typeof PACE
  }

const PACE = { connectMs: 30_000, roundMs: 30_000, timeoutMs: 15_000 }
/**
 * After how many rounds without progress a download counts as dead. On a slow network, a long note takes minutes to
 * arrive, so the second attempt gets more time.
 */
const SILENT_DOWNLOAD_ROUNDS = { first: 3, later: 10 }

/**
 * Reconnects when the sync stream has died without an error, for example because the router got a new address.
 * Such a connection looks as if there were simply no changes, so after a quiet period this asks the server for a
 * response over the stream. Also reconnects if the server never responds to the request for the stream.
 */
export function createStreamWatch(options: WatchOptions): LibraryWorker {
  const { db, network, signal, token, reconnect, pace = PACE } = options
  const { connectMs, roundMs, timeoutMs } = pace
  const { powersync } = db
  let stops: (() => void)[] = []
  let connecting: ReturnType<typeof setTimeout> | undefined
  let lastActivity = readActivity()
  let silentRounds = 0
  let maxSilentRounds = SILENT_DOWNLOAD_ROUNDS.first

  const watching = createPacedWork(checkStream, {
    restMs: roundMs,
    restMaxMs: roundMs,
    retryFirstMs: roundMs,
    retryMaxMs: roundMs,
    onEnd: () => watching.ask(),
  })

  /**
   * The engine itself waits for a response forever, for example if the connection died in a tunnel. Until it is
   * connected, it doesn't retry failed uploads either.
   */
  function limitConnecting(): void {
    if (powersync.currentStatus.connecting) {
      connecting ??= setTimeout(() => {
        connecting = undefined
        reconnect()
      }, connectMs)
    } else {
      clearTimeout(connecting)
      connecting = undefined
    }
  }

  function readActivity(): string {
    const { lastSyncedAt, downloadProgress } = powersync.currentStatus
    return `${lastSyncedAt?.getTime()} ${downloadProgress?.downloadedOperations}`
  }

  async function checkStream(): Promise<void> {
    const activity = readActivity()
    const isSilent = activity === lastActivity && (await canReceive())
    lastActivity = activity
    silentRounds = isSilent ? silentRounds + 1 : 0
    if (!isSilent) return
    const { downloading } = powersync.currentStatus
    const isDead = downloading ? silentRounds >= maxSilentRounds : !(await doesServerRespond())
    if (!downloading) maxSilentRounds = SILENT_DOWNLOAD_ROUNDS.first
    if (!isDead || signal.aborted) return
    if (downloading) maxSilentRounds = SILENT_DOWNLOAD_ROUNDS.later
    silentRounds = 0
    reconnect()
  }

  /** While changes are waiting for upload, the sync engine applies no downloads, so silence says nothing. */
  async function canReceive(): Promise<boolean> {
    if (!network.isOnline() || !powersync.currentStatus.connected) return false
    const newest = await db.get<{ entry: number | null }>(NEWEST_ENTRY_SQL)
    return newest?.entry === null
  }

  /** Requests a checkpoint, which the server sends back through the stream. */
  async function doesServerRespond(): Promise<boolean> {
    if (!token()) return true
    let stop = () => {}
    const responseArrived = new Promise<void>((resolve) => {
      stop = powersync.registerListener({
        statusChanged: () => readActivity() !== lastActivity && resolve(),
      })
    })
    try {
      await withTimeLimit({ ms: timeoutMs, signal }, async (stopping) => {
        await requestCheckpoint(options, stopping)
        await responseArrived
      })
      return true
    } catch {
      return false
    } finally {
      stop()
    }
  }

  return {
    start() {
      stops = [
        network.subscribe(watching.tryAgain),
        powersync.registerListener({ statusChanged: limitConnecting }),
        () => clearTimeout(connecting),
      ]
      limitConnecting()
      watching.ask()
    },
    stop() {
      for (const stop of stops) stop()
      return watching.stop()
    },
  }
}
