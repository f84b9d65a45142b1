import type { LibraryStatus } from '@fendles/client/library/statusStore'
import type { SyncStripState } from '../frame/tabs/SyncStrip'
import { downloadTrouble } from './syncStatus'
import { useStatus } from './useClient'

/** What the line above the tabs shows: “offline”, or the progress of the first or another large download. */
export function useSyncStrip(): SyncStripState | null {
  return syncStripOf(useStatus())
}

export function syncStripOf(status: LibraryStatus): SyncStripState | null {
  const { network, trouble, cutOffMinutes } = status
  // For example because the network first wants people to sign in. On a train, the line would come and go every few
  // seconds if it didn't wait for a minute.
  const isCutOff = trouble?.kind === 'unreachable' && cutOffMinutes > 0
  if (network === 'offline' || isCutOff) return { kind: 'offline' }
  // If the download has stopped, the pages themselves explain why.
  const progress = status.downloadProgress ?? 0
  if (status.firstLoadComplete) return status.isDownloadLarge ? { kind: 'syncing', progress } : null
  return downloadTrouble(status) ? null : { kind: 'first-copy', progress }
}
