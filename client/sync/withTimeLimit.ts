type TimeLimit = {
  ms: number
  /** By default, a timeout looks like a missing connection: both are a `TypeError`, as from `fetch`. */
  timeoutError?: () => Error
  signal?: AbortSignal
}

const noAnswer = () => new TypeError('The server did not answer in time.')

/** After `ms`, rejects with `timeoutError` and aborts the signal passed to `work`. */
export function withTimeLimit<Result>(
  { ms, timeoutError = noAnswer, signal }: TimeLimit,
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
    const timer = setTimeout(() => giveUp(timeoutError()), ms)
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
