type Transfer = { signal: AbortSignal; onProgress(done: number): void }

const CHECK_MS = 10_000
/**
 * Give up after this many checks without progress. That is five minutes, because buffered data can take minutes to
 * arrive on a slow connection.
 */
const MAX_CHECKS = 30

/**
 * A transfer may take hours, as long as it makes progress. Counts checks instead of time, because time also passes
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
