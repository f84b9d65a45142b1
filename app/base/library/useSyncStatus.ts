import { deriveSyncStatus, type SyncStatus } from './syncStatus'
import { useStatus } from './useClient'

export function useSyncStatus(): SyncStatus {
  return deriveSyncStatus(useStatus())
}
