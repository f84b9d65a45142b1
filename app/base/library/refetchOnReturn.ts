import { focusManager, onlineManager } from '@tanstack/react-query'
import { AppState } from 'react-native'
import { network } from '../platform/network'

/**
 * Repeats old queries when the network returns or the app comes to the foreground. Without this, the query
 * cache would notice neither on phones, and would always assume that the app starts online.
 */
export function refetchOnReturn(): void {
  onlineManager.setEventListener((setOnline) => {
    setOnline(network.isOnline())
    return network.subscribe(() => setOnline(network.isOnline()))
  })
  focusManager.setEventListener((setFocused) => {
    const changes = AppState.addEventListener('change', (state) => setFocused(state === 'active'))
    return () => changes.remove()
  })
}
