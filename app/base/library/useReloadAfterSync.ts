import { useEffect } from 'react'
import { queryClient } from './queryClient'
import { useStatus } from './useClient'

/**
 * Repeats requests to the server after each sync. When the server has finished some work, such as an import, this
 * device learns of it together with the result, and not only from the next regular request.
 *
 * `key` is the first part of their query keys.
 */
export function useReloadAfterSync(key: string): void {
  const { lastSyncedAt } = useStatus()
  useEffect(() => {
    if (lastSyncedAt === null) return
    // Several screens use this hook at once, so don't restart requests that are already running.
    void queryClient.invalidateQueries({ queryKey: [key] }, { cancelRefetch: false })
  }, [lastSyncedAt, key])
}
