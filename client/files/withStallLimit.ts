type Transfer = { signal: AbortSignal; onProgress(done: number): void }

const CHECK_MS = 10_000
/**
 * Abort after five minutes without progress. On a slow connection, sending buffered data can take
 * minutes, and no progress is reported meanwhile.
 */
const MAX_CHECKS = 30

/**
 * Aborts a transfer that makes no progress. Counts checks instead of time, because time also passes
 * while the app sleeps in the background.
 */
export async function withStallLimit<Result>(
  { signal, onProgress }: Transfer,
  work: (transfer: Transfer) => Promise<Result>,
): Promise<Result> {
  const stopping = new AbortController()
  const stop = () => stopping.abort()
  let checks = 0
  const timer = setInterval(() => {
    checks++
    if (checks > MAX_CHECKS) stop()
  }, CHECK_MS)
  signal.addEventListener('abort', stop)
  if (signal.aborted) stop()
  try {
    return await work({
      signal: stopping.signal,
      onProgress(done) {
        checks = 0
        onProgress(done)
      },
    })
  } finally {
    clearInterval(timer)
    signal.removeEventListener('abort', stop)
  }
}
