import type { SyncStripState } from '../frame/tabs/SyncStrip'
import { downloadTrouble } from './syncStatus'
import { useStatus } from './useClient'

/** What the line above the tabs shows: “offline”, or the progress of the first or another large download. */
export function useSyncStrip(): SyncStripState | null {
  const status = useStatus()
  if (status.network === 'offline') return { kind: 'offline' }
  // If the download has stopped, the pages themselves explain why.
  const progress = status.downloadProgress ?? 0
  if (status.firstLoadComplete) return status.isDownloadLarge ? { kind: 'syncing', progress } : null
  return downloadTrouble(status) ? null : { kind: 'first-copy', progress }
}
