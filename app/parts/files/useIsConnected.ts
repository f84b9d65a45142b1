import { useSyncExternalStore } from 'react'
import { useClient } from '../../base/library/useClient'

/** Whether the server can be reached. When this changes, failed downloads are worth another try. */
export function useIsConnected(): boolean {
  const { status } = useClient()
  return useSyncExternalStore(status.subscribe, () => {
    const { network, connection } = status.getSnapshot()
    return network === 'online' && connection === 'online'
  })
}
