import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { followRead } from '../../base/library/followRead'
import { readOnceAhead } from '../../base/library/readOnceAhead'
import { homeNotesRead } from './useRecentNotes'

/** Reads the recent notes while the home screen renders for the first time. */
export function readHomeAhead(client: LibraryClient): void {
  readOnceAhead(followRead(client, homeNotesRead()))
}
