/** On a reload, the old page runs until the new one loads, usually long enough to save. */
export function whenAppMayEnd(save: () => void): () => void {
  const stopping = new AbortController()
  const { signal } = stopping
  addEventListener('beforeunload', save, { signal })
  document.addEventListener('visibilitychange', () => document.hidden && save(), { signal })
  return () => stopping.abort()
}
