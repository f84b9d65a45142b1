import { useSyncExternalStore } from 'react'
import { network } from './network'

/** Whether this phone has a network, as far as it knows. */
export function useOnline(): boolean {
  return useSyncExternalStore(network.subscribe, network.isOnline)
}
