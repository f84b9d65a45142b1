import { useSyncExternalStore } from 'react'
import { network } from './network'

/** Whether the phone has a network connection, as far as it knows. */
export function useOnline(): boolean {
  return useSyncExternalStore(network.subscribe, network.isOnline)
}
