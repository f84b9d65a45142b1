import { useStatus } from '../../library/useClient'
import type { SyncStripState } from './SyncStrip'

/** What the strip above the tabs says of the open library; null while it is up to date. */
export function useSyncStrip(): SyncStripState | null {
  const { network, firstLoadComplete, firstLoadProgress } = useStatus()
  if (network === 'offline') return { kind: 'offline' }
  return firstLoadComplete ? null : { kind: 'first-copy', progress: firstLoadProgress ?? 0 }
}
