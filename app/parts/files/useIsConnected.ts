import { useSyncExternalStore } from 'react'
import { useClient } from '../../base/library/useClient'

export function useIsConnected(): boolean {
  const { status } = useClient()
  return useSyncExternalStore(status.subscribe, () => {
    const { network, connection } = status.getSnapshot()
    return network === 'online' && connection === 'online'
  })
}
