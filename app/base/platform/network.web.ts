import type { Network } from '@fendles/client/sync/network'

export const network: Network = {
  isOnline: () => navigator.onLine,
  subscribe(listener) {
    const stop = new AbortController()
    const { signal } = stop
    for (const change of ['online', 'offline'])
      window.addEventListener(change, listener, { signal })
    const onReturn = () => document.visibilityState === 'visible' && listener()
    document.addEventListener('visibilitychange', onReturn, { signal })
    return () => stop.abort()
  },
}
