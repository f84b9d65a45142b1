import type { Network } from '@fendles/client/sync/network'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { addNetworkStateListener, getNetworkStateAsync, type NetworkState } from 'expo-network'
import { AppState } from 'react-native'

const isOnline = createWatchedValue(true)

/** Phones report a change late or not at all. In that case the next request finds out. */
function notice({ isConnected }: NetworkState): void {
  isOnline.set(isConnected !== false)
}

addNetworkStateListener(notice)
getNetworkStateAsync().then(notice, () => {})

export const network: Network = {
  isOnline: isOnline.get,
  subscribe(listener) {
    const stop = isOnline.subscribe(listener)
    const returns = AppState.addEventListener('change', (state) => {
      if (state === 'active') listener()
    })
    return () => {
      stop()
      returns.remove()
    }
  },
}
