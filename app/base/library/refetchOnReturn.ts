import { focusManager, onlineManager } from '@tanstack/react-query'
import { AppState } from 'react-native'
import { network } from '../platform/network'

/**
 * Has old answers asked for again once the network or the person is back. By itself the cache hears
 * of neither on phones, and nowhere of a start without a network.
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
