import { SYNC_PUSH_TIMEOUT_MS } from '@fendles/core/limits/limits'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { PushResult } from '@fendles/core/wire/push'
import { SYNC_PUSH_NOT_STARTED_CODE } from '@fendles/core/wire/refusals'
import { extraUploadMs } from '../sync/extraUploadMs'
import { withTimeLimit } from '../sync/withTimeLimit'
import type { PushApi } from './pushApi'
import { PushHttpError, PushTimeoutError } from './pushErrors'
import { createPushPace } from './pushPace'
import type { Lane, QueuedOp } from './queuedOp'
import { createSilenceWatch } from './silenceWatch'

/** "unreadable" if the server can't read the operation, even when it is sent alone. */
export type PushAnswer = PushResult | 'unreadable'

export type AnsweredOp = { queued: QueuedOp; answer: PushAnswer }

export type PushSenderOptions = {
  api: PushApi
  pushTimeoutMs?: number
  signal?: AbortSignal
  /** Called with the time when the server stopped responding, or null when it no longer counts as silent. */
  onSilence?: (sinceMs: number | null) => void
}

const NO_ANSWER = {
  result: 'error',
  message: 'The server gave no answer for this change.',
} as const

/** Error codes for requests that our server refused because of their content. A smaller request may succeed. */
const CODES_ABOUT_CONTENT: (string | null)[] = ['not_understood', 'too_large']
/**
 * The HTTP status for a request that is too large. If a proxy sends it, the operation is tried again, because another
 * network may let it through.
 */
const TOO_LARGE = 413
const TOO_LARGE_ANSWER = {
  result: 'error',
  message: 'This is too large for the network between this device and the server.',
} as const

/** Sends operations in requests of a size that the server can handle, and notices when it stops responding. */
export function createPushSender({
  api,
  pushTimeoutMs = SYNC_PUSH_TIMEOUT_MS,
  signal,
  onSilence,
}: PushSenderOptions) {
  const pace = createPushPace()
  const watches = { main: createSilenceWatch(), bulk: createSilenceWatch() }
  let silentSince: number | null = null
  let wokenAtMs = 0

  function publishSilence(): void {
    const starts = [watches.main.since(), watches.bulk.since()].filter((since) => since !== null)
    const earliest = starts.length > 0 ? Math.min(...starts) : null
    if (earliest === silentSince) return
    silentSince = earliest
    onSilence?.(earliest)
  }

  async function push(ops: OutboxOp[], lane: Lane): Promise<PushResult[]> {
    const startedAtMs = Date.now()
    // Not `Date.now()`, because the system clock could be changed in the meantime.
    const started = performance.now()
    const ms = Math.round(pushTimeoutMs + extraUploadMs(JSON.stringify(ops)))
    const timeoutError = () => new PushTimeoutError(ms)
    const watch = watches[lane]
    try {
      const results = await withTimeLimit({ ms, timeoutError, signal }, (stopping) =>
        api.push(ops, stopping),
      )
      const waiting = results.filter(({ code }) => code === SYNC_PUSH_NOT_STARTED_CODE)
      pace.record({ ops: ops.length - waiting.length, ms: performance.now() - started })
      watch.answered()
      return results
    } catch (error) {
      if (error instanceof PushTimeoutError) {
        pace.record({ ops: ops.length, ms, timedOut: true })
        // If the device was asleep, the timeout fires much later than it should. So never count more than `ms` as
        // silence of the server.
        const waitedSinceMs = Math.max(startedAtMs, wokenAtMs, Date.now() - ms)
        watch.timedOut({ ops: ops.length, startedAtMs: waitedSinceMs })
      } else if (error instanceof PushHttpError) watch.answered()
      else watch.offline()
      throw error
    } finally {
      publishSilence()
    }
  }

  return {
    /** The maximum number of operations for the next request. */
    limit: pace.limit,

    async send(operations: QueuedOp[], lane: Lane): Promise<AnsweredOp[]> {
      const ops = operations.map(({ op, sentAs = op }) => sentAs)
      try {
        const results = new Map((await push(ops, lane)).map((result) => [result.opId, result]))
        return operations.map((queued) => {
          const { opId } = queued.op
          return { queued, answer: results.get(opId) ?? { ...NO_ANSWER, opId } }
        })
      } catch (error) {
        if (!(error instanceof PushHttpError)) throw error
        const isContent = CODES_ABOUT_CONTENT.includes(error.code)
        const isTooLarge = error.status === TOO_LARGE
        const [first] = operations
        if (!first || !(isContent || isTooLarge)) throw error
        if (operations.length === 1) {
          const tooLarge = { ...TOO_LARGE_ANSWER, opId: first.op.opId }
          return [{ queued: first, answer: isContent ? 'unreadable' : tooLarge }]
        }
        const half = Math.ceil(operations.length / 2)
        return [
          ...(await this.send(operations.slice(0, half), lane)),
          ...(await this.send(operations.slice(half), lane)),
        ]
      }
    },

    /** With nothing left to send, the server owes no response, so it no longer counts as silent. */
    laneIsEmpty(lane: Lane): void {
      watches[lane].answered()
      publishSilence()
    },

    /** Call this after the device was asleep or offline, because that time doesn't count as silence of the server. */
    wake(): void {
      wokenAtMs = Date.now()
      for (const watch of Object.values(watches)) watch.restart(wokenAtMs)
      publishSilence()
    },
  }
}
