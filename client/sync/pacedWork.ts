type Pace = {
  /** The shortest rest between two runs. */
  restMs: number
  /** The longest one, where nothing may wait for long. */
  restMaxMs?: number
  /** The rest after a failure. It doubles with every further one, up to the longest. */
  retryFirstMs: number
  retryMaxMs: number
  /** Runs after each run. */
  onEnd?: () => void
}

/** Long runs are followed by longer rests, so that work on a huge note leaves time for others. */
const REST_FOR_EACH_MS = 2

/** For what was just typed: the app may be killed at any moment, and half a second is the most to lose. */
export const TYPING_PACE = { restMs: 100, restMaxMs: 150, retryFirstMs: 1000, retryMaxMs: 1000 }

/**
 * Work that is asked for at every key press, but done one at a time and with rests. What fails is
 * tried again until it succeeds. `work` reports its own failures.
 */
export function createPacedWork(work: () => Promise<void>, pace: Pace) {
  let running: Promise<void> | null = null
  /** For all who wait until the last run has ended. */
  let next: Promise<void> | null = null
  let timer: ReturnType<typeof setTimeout> | undefined
  let isAsked = false
  let isOver = false
  let failures = 0
  /** By a clock that nobody can set: else what is typed could wait for hours. */
  let restUntil = 0

  function begin(): Promise<void> {
    clearTimeout(timer)
    timer = undefined
    isAsked = false
    const startedAt = performance.now()
    running = work()
      .then(
        () => {
          failures = 0
          const restMs = Math.max(pace.restMs, REST_FOR_EACH_MS * (performance.now() - startedAt))
          return Math.min(restMs, pace.restMaxMs ?? restMs)
        },
        (error) => {
          failures++
          isAsked = true
          restUntil = performance.now() + retryDelay(failures, pace)
          throw error
        },
      )
      .then((restMs) => {
        restUntil = performance.now() + restMs
      })
      .finally(() => {
        running = null
        if (isAsked) ask()
        pace.onEnd?.()
      })
    return running
  }

  /** Soon, together with whatever else is asked for by then. */
  function ask(): void {
    isAsked = true
    if (isOver || running || timer !== undefined) return
    const restMs = Math.max(0, restUntil - performance.now())
    timer = setTimeout(() => void begin().catch(() => {}), restMs)
  }

  /** Resolves once nothing runs. */
  async function rest(): Promise<void> {
    while (running) await running.catch(() => {})
  }

  return {
    ask,
    rest,
    isRunning: () => running !== null,
    isFailing: () => failures > 0,

    /** At once. Resolves, or fails, with a run that began after the call. */
    now(): Promise<void> {
      next ??= rest().then(() => {
        next = null
        return begin()
      })
      return next
    },

    /** What kept the work from succeeding may be over. */
    tryAgain(): void {
      restUntil = 0
      clearTimeout(timer)
      timer = undefined
      if (isAsked) ask()
    },

    /** Resolves once nothing runs any more. */
    async stop(): Promise<void> {
      isOver = true
      clearTimeout(timer)
      timer = undefined
      await rest()
    },
  }
}

export function retryDelay(
  failures: number,
  { retryFirstMs, retryMaxMs }: Pick<Pace, 'retryFirstMs' | 'retryMaxMs'>,
): number {
  return Math.min(retryFirstMs * 2 ** (failures - 1), retryMaxMs)
}
