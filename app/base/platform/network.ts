import type { Network } from '@fendles/client/sync/network'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { addNetworkStateListener, getNetworkStateAsync, type NetworkState } from 'expo-network'
import { AppState } from 'react-native'

const isOnline = createObservableValue(true)

/** Phones may report a change late or never, so requests can fail although `isOnline` is true. */
function notice({ isConnected }: NetworkState): void {
  isOnline.set(isConnected !== false)
}

addNetworkStateListener(notice)
getNetworkStateAsync().then(notice, () => {})

export const network: Network = {
  isOnline: isOnline.get,
  subscribe(listener) {
    const stop = isOnline.subscribe(listener)
    const appStateListener = AppState.addEventListener('change', (state) => {
      if (state === 'active') listener()
    })
    return () => {
      stop()
      appStateListener.remove()
    }
  },
}
