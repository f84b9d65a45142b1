import type { SyncStripState } from '../frame/tabs/SyncStrip'
import { downloadTrouble } from './syncStatus'
import { useStatus } from './useClient'

/** What the line above the tabs shows: “offline”, or the progress of the first download. */
export function useSyncStrip(): SyncStripState | null {
  const status = useStatus()
  if (status.network === 'offline') return { kind: 'offline' }
  // If the download has stopped, the pages themselves explain why.
  if (status.firstLoadComplete || downloadTrouble(status)) return null
  return { kind: 'first-copy', progress: status.downloadProgress ?? 0 }
}
