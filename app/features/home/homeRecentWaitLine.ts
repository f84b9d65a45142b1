import type { LibraryStatus } from '@fendles/client/library/statusStore'
import { downloadTrouble } from '../../base/library/syncStatus'

export function homeRecentWaitLine(library: LibraryStatus): string {
  if (library.firstLoadComplete) return 'Loading what you saved…'
  const trouble = downloadTrouble(library)
  return trouble ? `${trouble.title}.` : 'Getting your library back from the server…'
}
