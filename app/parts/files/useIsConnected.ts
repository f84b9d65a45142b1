import { isConnected } from '@fendles/client/library/statusStore'
import { useSyncExternalStore } from 'react'
import { useClient } from '../../base/library/useClient'

export function useIsConnected(): boolean {
  const { status } = useClient()
  return useSyncExternalStore(status.subscribe, () => isConnected(status.getSnapshot()))
}
