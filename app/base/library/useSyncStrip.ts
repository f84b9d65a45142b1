import type { SyncStripState } from '../frame/tabs/SyncStrip'
import { downloadTrouble } from './syncStatus'
import { useStatus } from './useClient'

/** For the line above the tabs. */
export function useSyncStrip(): SyncStripState | null {
  const status = useStatus()
  if (status.network === 'offline') return { kind: 'offline' }
  // If the download has stopped, the pages themselves explain why.
  if (status.firstLoadComplete || downloadTrouble(status)) return null
  return { kind: 'first-copy', progress: status.downloadProgress ?? 0 }
}
