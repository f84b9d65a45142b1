/** The page doesn't wait until `save` has finished, but a reload usually takes long enough. */
export function whenAppMayEnd(save: () => void): () => void {
  const stopping = new AbortController()
  const { signal } = stopping
  addEventListener('beforeunload', save, { signal })
  document.addEventListener('visibilitychange', () => document.hidden && save(), { signal })
  return () => stopping.abort()
}
