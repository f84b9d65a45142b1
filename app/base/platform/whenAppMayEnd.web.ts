/** After `beforeunload`, the page goes on running until the next one arrives, which leaves time to save. */
export function whenAppMayEnd(save: () => void): () => void {
  const stopping = new AbortController()
  const { signal } = stopping
  addEventListener('beforeunload', save, { signal })
  document.addEventListener('visibilitychange', () => document.hidden && save(), { signal })
  return () => stopping.abort()
}
