import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { LibraryStatus } from '@fendles/client/library/statusStore'
import { createContext, useContext, useSyncExternalStore } from 'react'

export const FendlesProvider = createContext<LibraryClient | null>(null)

export function useClient(): LibraryClient {
  const client = useContext(FendlesProvider)
  if (client) return client
  throw new Error('useClient must be used inside <FendlesProvider>.')
}

export function useStatus(): LibraryStatus {
  const { status } = useClient()
  return useSyncExternalStore(status.subscribe, status.getSnapshot)
}

/** Whether changes reach the server. In a hotel's network, for example, the device is online, but they may not. */
export function useCanSync(): boolean {
  const { network, trouble } = useStatus()
  return network === 'online' && trouble === null
}
