import { useEffect } from 'react'
import { queryClient } from '../../base/library/queryClient'
import { useStatus } from '../../base/library/useClient'
import { LIBRARIAN_KEY } from './librarianReads'

/** Whatever comes from the server may be the Librarian's work, or a decision on another device. */
export function useFollowedLibrarian(): void {
  const { lastSyncedAt } = useStatus()
  useEffect(() => {
    if (lastSyncedAt === null) return
    // Several screens may notice the same change.
    void queryClient.invalidateQueries({ queryKey: [LIBRARIAN_KEY] }, { cancelRefetch: false })
  }, [lastSyncedAt])
}
