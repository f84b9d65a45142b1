import type { SyncStripState } from '../frame/tabs/SyncStrip'
import { downloadTrouble } from './syncStatus'
import { useStatus } from './useClient'

/** What the strip above the tabs says of the open library; null while it is up to date. */
export function useSyncStrip(): SyncStripState | null {
  const status = useStatus()
  if (status.network === 'offline') return { kind: 'offline' }
  // Where it stands still, the pages themselves say why.
  if (status.firstLoadComplete || downloadTrouble(status)) return null
  return { kind: 'first-copy', progress: status.firstLoadProgress ?? 0 }
}
