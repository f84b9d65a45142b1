type TimeLimit = {
  ms: number
  /** What the caller gets when the time is over. */
  tooLate: () => Error
  /** Ends the wait early, with the signal's own reason. */
  signal?: AbortSignal
}

/** Waits for `work` no longer than it is worth, tells it to stop then, and drops what still comes. */
export function withTimeLimit<Result>(
  { ms, tooLate, signal }: TimeLimit,
  work: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const stopping = new AbortController()
  let cleanUp = () => {}
  const result = new Promise<Result>((resolve, reject) => {
    function giveUp(reason: unknown): void {
      stopping.abort(reason)
      reject(reason)
    }
    const stop = () => giveUp(signal?.reason)
    const timer = setTimeout(() => giveUp(tooLate()), ms)
    signal?.addEventListener('abort', stop)
    cleanUp = () => {
      clearTimeout(timer)
      signal?.removeEventListener('abort', stop)
    }
    if (signal?.aborted) stop()
    else work(stopping.signal).then(resolve, reject)
  })
  return result.finally(cleanUp)
}
