/**
 * On a reload, the page still runs after `beforeunload` until the new one loads, which is usually enough time to save.
 */
export function whenAppMayEnd(save: () => void): () => void {
  const stopping = new AbortController()
  const { signal } = stopping
  addEventListener('beforeunload', save, { signal })
  document.addEventListener('visibilitychange', () => document.hidden && save(), { signal })
  return () => stopping.abort()
}
