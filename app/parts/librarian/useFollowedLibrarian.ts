import { useEffect } from 'react'
import { queryClient } from '../../base/library/queryClient'
import { useStatus } from '../../base/library/useClient'
import { LIBRARIAN_KEY } from './librarianReads'

/**
 * Reloads everything about the Librarian after each sync, because that may have brought its changes or decisions from
 * another device.
 */
export function useFollowedLibrarian(): void {
  const { lastSyncedAt } = useStatus()
  useEffect(() => {
    if (lastSyncedAt === null) return
    // Doesn't restart running requests, because several screens use this hook.
    void queryClient.invalidateQueries({ queryKey: [LIBRARIAN_KEY] }, { cancelRefetch: false })
  }, [lastSyncedAt])
}
