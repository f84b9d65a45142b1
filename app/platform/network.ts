import type { Network } from '@fendles/client/sync/network'
import { addNetworkStateListener, getNetworkStateAsync, type NetworkState } from 'expo-network'

let online = true
const listeners = new Set<() => void>()

/** Phones tell it only later, or not at all: then the next request finds out. */
function notice({ isConnected }: NetworkState): void {
  const wasOnline = online
  online = isConnected !== false
  if (online !== wasOnline) for (const listener of listeners) listener()
}

addNetworkStateListener(notice)
getNetworkStateAsync().then(notice, () => {})

export const network: Network = {
  isOnline: () => online,
  subscribe(listener) {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
}
