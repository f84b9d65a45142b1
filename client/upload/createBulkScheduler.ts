import type { LibraryDatabase } from '../database/port'
import type { Uploader } from './createUploader'

type SchedulerOptions = {
  db: Pick<LibraryDatabase, 'onChange'>
  uploader: Pick<Uploader, 'drainBulk'>
  onError: (error: unknown) => void
}

const FIRST_RETRY_MS = 1000
const MAX_RETRY_MS = 30_000

/** Sends queued bulk operations, and retries until that succeeds. */
export function createBulkScheduler({ db, uploader, onError }: SchedulerOptions) {
  let stopListening: (() => void) | null = null
  let isRunning = false
  let runAgain = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let retryMs = FIRST_RETRY_MS

  const isStarted = () => stopListening !== null

  function kick(): void {
    if (!isStarted()) return
    if (isRunning) runAgain = true
    else void drain()
  }

  async function drain(): Promise<void> {
    isRunning = true
    do {
      clearRetry()
      runAgain = false
      try {
        const isEmpty = await uploader.drainBulk()
        retryMs = FIRST_RETRY_MS
        if (!isEmpty) scheduleRetry()
      } catch (error) {
        onError(error)
        scheduleRetry()
      }
    } while (runAgain && timer === undefined && isStarted())
    isRunning = false
  }

  /** A failed attempt also changes `bulk_ops`. That mustn't start a retry before the timer does. */
  function onChange(): void {
    if (timer === undefined) kick()
  }

  function clearRetry(): void {
    clearTimeout(timer)
    timer = undefined
  }

  function scheduleRetry(): void {
    if (timer !== undefined || !isStarted()) return
    timer = setTimeout(() => {
      timer = undefined
      kick()
    }, retryMs)
    retryMs = Math.min(retryMs * 2, MAX_RETRY_MS)
  }

  return {
    start(): void {
      if (isStarted()) return
      stopListening = db.onChange(['bulk_ops'], onChange)
      kick()
    },

    kick,

    /** Requests that are already running still finish. */
    stop(): void {
      stopListening?.()
      stopListening = null
      clearRetry()
    },
  }
}
