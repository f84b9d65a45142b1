import type { LibraryStatus } from '@fendles/client/library/statusStore'
import { deriveSyncStatus } from '../../base/library/syncStatus'

/** Why there are no notes on Home yet. */
export function homeRecentWaitLine(library: LibraryStatus): string {
  if (library.firstLoadComplete) return 'Loading what you saved…'
  const status = deriveSyncStatus(library)
  return 'title' in status ? `${status.title}.` : 'Getting your library back from the server…'
}
