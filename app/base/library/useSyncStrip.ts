import type { SyncStripState } from '../frame/tabs/SyncStrip'
import { useStatus } from './useClient'

/** What the strip above the tabs says of the open library; null while it is up to date. */
export function useSyncStrip(): SyncStripState | null {
  const { network, firstLoadComplete, firstLoadProgress } = useStatus()
  if (network === 'offline') return { kind: 'offline' }
  return firstLoadComplete ? null : { kind: 'first-copy', progress: firstLoadProgress ?? 0 }
}
