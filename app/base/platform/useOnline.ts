import { useSyncExternalStore } from 'react'
import { network } from './network'

export function useOnline(): boolean {
  return useSyncExternalStore(network.subscribe, network.isOnline)
}
