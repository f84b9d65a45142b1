import type { LibraryStatus } from '@fendles/client/library/statusStore'
import { deriveSyncStatus } from '../../base/library/syncStatus'

/**
 * On a train, the connection comes and goes every few seconds. Nobody can fix that, and the tasks below the warning
 * would keep moving.
 */
const MIN_UNREACHABLE_MINUTES = 5

/** The trouble that Home warns about, or null. The Sync page shows all of it at once. */
export function syncTrouble(library: LibraryStatus): string | null {
  const { trouble, cutOffMinutes } = library
  const isBrief = trouble?.kind === 'unreachable' && cutOffMinutes < MIN_UNREACHABLE_MINUTES
  const status = deriveSyncStatus(isBrief ? { ...library, trouble: null } : library)
  return status.kind === 'error' ? status.title : null
}
