import { firstReads } from '@fendles/client/database/firstReads'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { followRead } from '../../base/library/followRead'
import { homeNotesRead } from './useRecentNotes'

/** Reads the recent notes while the home screen renders for the first time. The screen then takes over the read. */
export function readHomeAhead(client: LibraryClient): void {
  const stop = followRead(client, homeNotesRead()).subscribe(() => {})
  void firstReads(client).then(stop)
}
