type Transfer = { signal: AbortSignal; onProgress(done: number): void }

const CHECK_MS = 10_000
/** What a slow line has taken over but not yet delivered shows no progress for minutes. */
const MAX_CHECKS = 30

/**
 * Ends a transfer that no longer moves. One that does may take hours: a long video on a slow line has
 * to arrive as well. Checks are counted, not time, because an app in the background sleeps.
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
