import type { Network } from '@fendles/client/sync/network'

export const network: Network = {
  isOnline: () => navigator.onLine,
  subscribe(listener) {
    const stop = new AbortController()
    for (const change of ['online', 'offline']) {
      window.addEventListener(change, listener, { signal: stop.signal })
    }
    return () => stop.abort()
  },
}
