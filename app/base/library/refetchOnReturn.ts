import { focusManager, onlineManager } from '@tanstack/react-query'
import { AppState } from 'react-native'
import { network } from '../platform/network'

/**
 * Repeats old queries when the network returns or the app comes to the foreground. Phones need this because the query
 * cache only listens to browser events.
 */
export function refetchOnReturn(): void {
  onlineManager.setEventListener((setOnline) => {
    // The query cache assumes that the app starts online.
    setOnline(network.isOnline())
    return network.subscribe(() => setOnline(network.isOnline()))
  })
  focusManager.setEventListener((setFocused) => {
    const changes = AppState.addEventListener('change', (state) => setFocused(state === 'active'))
    return () => changes.remove()
  })
}
