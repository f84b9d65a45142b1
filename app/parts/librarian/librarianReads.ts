import { queryClient } from '../../base/library/queryClient'

/** The first part of the query key of everything the app loads about the Librarian. */
export const LIBRARIAN_KEY = 'librarian'

/** Needed after a change on the server: unlike notes and fendles, this data doesn't arrive through sync. */
export function refreshLibrarian(): Promise<void> {
  return queryClient.invalidateQueries({ queryKey: [LIBRARIAN_KEY] })
}
