import { Sql } from '@fendles/core/schema/sql'
import type { LibrarySession, LibraryWorker } from './libraryWorker'
import { createPacedWork } from './pacedWork'
import type { SyncToken } from './syncTokens'
import { withTimeLimit } from './withTimeLimit'

type WatchOptions = Pick<LibrarySession, 'api' | 'db' | 'network' | 'signal'> & {
  /** What the stream was opened with; null before that. */
  token(): Pick<SyncToken, 'endpoint' | 'token'> | null
  reconnect(): void
  pace?: { roundMs: number; timeoutMs: number }
}

const PACE = { roundMs: 30_000, timeoutMs: 15_000 }
/** On a slow line, a part of the download takes minutes until it counts. */
const ROUNDS_OF_A_DOWNLOAD = 10

/**
 * A connection can end without a word, as when a router gets another address, and then looks as if
 * nobody wrote anything. So the server is asked for a sign when there was none for a while.
 */
export function createStreamWatch(options: WatchOptions): LibraryWorker {
  const { api, db, network, signal, token, reconnect, pace = PACE } = options
  const { roundMs, timeoutMs } = pace
  const { powersync } = db
  let stopListening = () => {}
  let lastSign = readSign()
  let silentRounds = 0

  const watching = createPacedWork(look, {
    restMs: roundMs,
    restMaxMs: roundMs,
    retryFirstMs: roundMs,
    retryMaxMs: roundMs,
    onEnd: () => watching.ask(),
  })

  function readSign(): string {
    const { lastSyncedAt, downloadProgress } = powersync.currentStatus
    return `${lastSyncedAt?.getTime()} ${downloadProgress?.downloadedOperations}`
  }

  async function look(): Promise<void> {
    const sign = readSign()
    const isSilent = sign === lastSign && (await mayHear())
    lastSign = sign
    silentRounds = isSilent ? silentRounds + 1 : 0
    if (!isSilent) return
    const isDead = powersync.currentStatus.downloading
      ? silentRounds >= ROUNDS_OF_A_DOWNLOAD
      : !(await givesSign())
    if (!isDead || signal.aborted) return
    silentRounds = 0
    reconnect()
  }

  /** While changes wait for their upload, the engine takes in nothing that would count as a sign. */
  async function mayHear(): Promise<boolean> {
    if (!network.isOnline() || !powersync.currentStatus.connected) return false
    const queued = await db.get(Sql`SELECT 1 AS one FROM ps_crud LIMIT 1`)
    return !queued
  }

  /** The stream brings the number that the server gives as an answer. */
  async function givesSign(): Promise<boolean> {
    const opened = token()
    if (!opened) return true
    const id = encodeURIComponent(await powersync.getClientId())
    const url = `${opened.endpoint}/write-checkpoint2.json?client_id=${id}`
    const headers = { authorization: `Token ${opened.token}` }
    const tooLate = () => new Error('The sync stream is silent.')
    let stop = () => {}
    const heard = new Promise<void>((resolve) => {
      stop = powersync.registerListener({
        statusChanged: () => readSign() !== lastSign && resolve(),
      })
    })
    try {
      await withTimeLimit({ ms: timeoutMs, tooLate, signal }, async (stopping) => {
        await (api.fetch ?? fetch)(url, { headers, signal: stopping })
        await heard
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
      stopListening = network.subscribe(watching.tryAgain)
      watching.ask()
    },
    stop() {
      stopListening()
      return watching.stop()
    },
  }
}
