/** After `beforeunload`, the page continues to run until the next one loads, which is enough time to save. */
export function whenAppMayEnd(save: () => void): () => void {
  const stopping = new AbortController()
  const { signal } = stopping
  addEventListener('beforeunload', save, { signal })
  document.addEventListener('visibilitychange', () => document.hidden && save(), { signal })
  return () => stopping.abort()
}
