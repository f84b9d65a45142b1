type Pace = {
  /** The shortest pause after a successful run. */
  restMs: number
  /** The longest pause after a successful run. */
  restMaxMs?: number
  /** The pause after a failure. It doubles with each further failure, up to `retryMaxMs`. */
  retryFirstMs: number
  retryMaxMs: number
  /** Called after each run, even if it failed. */
  onEnd?: () => void
}

/**
 * After a successful run, pause for this many times its duration, within the limits of `Pace`. So work on a huge note
 * leaves time for the rest of the app.
 */
const PAUSE_FACTOR = 2

/** For saving typed text: if the system kills the app, at most half a second of typing is lost. */
export const TYPING_PACE = { restMs: 100, restMaxMs: 150, retryFirstMs: 1000, retryMaxMs: 1000 }

/**
 * Throttles work that is requested very often, such as on every key press. Only one run happens at a time, with
 * pauses between, and failed runs are retried until they succeed. `work` reports its own failures.
 */
export function createPacedWork(work: () => Promise<void>, pace: Pace) {
  let running: Promise<void> | null = null
  /** The next run, shared by everyone who called `now` during the current one. */
  let next: Promise<void> | null = null
  let timer: ReturnType<typeof setTimeout> | undefined
  let isRequested = false
  let isOver = false
  let failures = 0
  /**
   * Measured with `performance.now()`, because people can set the system clock back, which would delay saving
   * for hours.
   */
  let restUntil = 0

  function begin(): Promise<void> {
    clearTimeout(timer)
    timer = undefined
    isRequested = false
    const startedAt = performance.now()
    running = work()
      .then(
        () => {
          failures = 0
          const restMs = Math.max(pace.restMs, PAUSE_FACTOR * (performance.now() - startedAt))
          return Math.min(restMs, pace.restMaxMs ?? restMs)
        },
        (error) => {
          failures++
          isRequested = true
          restUntil = performance.now() + retryDelay(failures, pace)
          throw error
        },
      )
      .then((restMs) => {
        restUntil = performance.now() + restMs
      })
      .finally(() => {
        running = null
        if (isRequested) ask()
        pace.onEnd?.()
      })
    return running
  }

  /** Requests a run after the current pause. Asking again before it starts has no effect. */
  function ask(): void {
    isRequested = true
    if (isOver || running || timer !== undefined) return
    const restMs = Math.max(0, restUntil - performance.now())
    timer = setTimeout(() => void begin().catch(() => {}), restMs)
  }

  /** Resolves once nothing is running and all runs requested with `now` have ended. */
  async function whenIdle(): Promise<void> {
    while (running || next) await Promise.allSettled([running, next])
  }

  return {
    ask,
    whenIdle,
    isRunning: () => running !== null,
    isFailing: () => failures > 0,

    /** Starts a run as soon as the current one ends, without a pause. Settles with the new run's result. */
    now(): Promise<void> {
      next ??= Promise.allSettled([running]).then(() => {
        next = null
        return begin()
      })
      return next
    },

    /** Retries without waiting, for example because the network is back. */
    tryAgain(): void {
      restUntil = 0
      clearTimeout(timer)
      timer = undefined
      if (isRequested) ask()
    },

    /** Waits for the current run and any requested with `now`. Drops a request made with `ask`. */
    async stop(): Promise<void> {
      isOver = true
      clearTimeout(timer)
      timer = undefined
      await whenIdle()
    },
  }
}

export function retryDelay(
  failures: number,
  { retryFirstMs, retryMaxMs }: Pick<Pace, 'retryFirstMs' | 'retryMaxMs'>,
): number {
  return Math.min(retryFirstMs * 2 ** (failures - 1), retryMaxMs)
}
