import { useEffect } from 'react'
import { queryClient } from '../../base/library/queryClient'
import { useStatus } from '../../base/library/useClient'
import { LIBRARIAN_KEY } from './librarianReads'

/**
 * Reloads everything about the Librarian after each sync. The Librarian may have changed something, or the person may
 * have decided on a suggestion on another device.
 */
export function useReloadLibrarianAfterSync(): void {
  const { lastSyncedAt } = useStatus()
  useEffect(() => {
    if (lastSyncedAt === null) return
    // Several screens use this hook at once, so don't restart requests that are already running.
    void queryClient.invalidateQueries({ queryKey: [LIBRARIAN_KEY] }, { cancelRefetch: false })
  }, [lastSyncedAt])
}
