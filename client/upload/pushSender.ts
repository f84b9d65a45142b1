import { SYNC_PUSH_TIMEOUT_MS } from '@fendles/core/ids/limits'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { PushResult } from '@fendles/core/wire/push'
import { SYNC_PUSH_NOT_STARTED_CODE } from '@fendles/core/wire/refusals'
import { timeToSend } from '../sync/timeToSend'
import { withTimeLimit } from '../sync/withTimeLimit'
import type { PushApi } from './pushApi'
import { PushHttpError, PushTimeoutError } from './pushErrors'
import { createPushPace } from './pushPace'
import type { Lane, QueuedOp } from './queuedOp'
import { createSilenceWatch } from './silenceWatch'

/** "unreadable": the server can't make sense of the operation, even when it comes alone. */
export type PushAnswer = PushResult | 'unreadable'

export type AnsweredOp = { queued: QueuedOp; answer: PushAnswer }

export type PushSenderOptions = {
  api: PushApi
  pushTimeoutMs?: number
  /** Ends requests that are under way: nobody acts on their answers any more. */
  signal?: AbortSignal
  /** Since when the server has left requests unanswered; null once it answers. */
  onSilence?: (sinceMs: number | null) => void
}

const NO_ANSWER = {
  result: 'error',
  message: 'The server gave no answer for this change.',
} as const

/** With these our server rejects a request for what is in it, so a part of it may still pass. */
const CODES_ABOUT_CONTENT: (string | null)[] = ['not_understood', 'too_large']
/** A proxy may let no long requests through. What is too long by itself is tried a few times more. */
const TOO_LARGE = 413

/** Sends requests of a size that the server can manage, and notices when it falls silent. */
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
    // The clock of the day may be set meanwhile.
    const started = performance.now()
    const ms = Math.round(pushTimeoutMs + timeToSend(JSON.stringify(ops)))
    const tooLate = () => new PushTimeoutError(ms)
    const watch = watches[lane]
    try {
      const results = await withTimeLimit({ ms, tooLate, signal }, (stopping) =>
        api.push(ops, stopping),
      )
      const waiting = results.filter(({ code }) => code === SYNC_PUSH_NOT_STARTED_CODE)
      pace.record({ ops: ops.length - waiting.length, ms: performance.now() - started })
      watch.answered()
      return results
    } catch (error) {
      if (error instanceof PushTimeoutError) {
        pace.record({ ops: ops.length, ms, timedOut: true })
        // A device that slept finds out much later than it was to wait.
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
    /** How many operations the next request should carry. */
    limit: pace.limit,

    /** Gives every operation its answer, in their order. */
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
          const tooLarge = { ...NO_ANSWER, opId: first.op.opId, message: error.message }
          return [{ queued: first, answer: isContent ? 'unreadable' : tooLarge }]
        }
        const half = Math.ceil(operations.length / 2)
        return [
          ...(await this.send(operations.slice(0, half), lane)),
          ...(await this.send(operations.slice(half), lane)),
        ]
      }
    },

    /** An empty lane waits for nothing, so nothing in it is silent. */
    laneIsEmpty(lane: Lane): void {
      watches[lane].answered()
      publishSilence()
    },

    /** The device slept: what it missed in that time is no silence of the server. */
    wake(): void {
      wokenAtMs = Date.now()
      for (const watch of Object.values(watches)) watch.restart(wokenAtMs)
      publishSilence()
    },
  }
}
