type TimeLimit = {
  ms: number
  timeoutError: () => Error
  signal?: AbortSignal
}

/** After `ms`, rejects with `timeoutError` and aborts the signal passed to `work`. */
export function withTimeLimit<Result>(
  { ms, timeoutError, signal }: TimeLimit,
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
