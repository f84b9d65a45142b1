import { queryClient } from '../../base/library/queryClient'

/** The first part of the query key of everything the app loads about the Librarian. */
export const LIBRARIAN_KEY = 'librarian'

/**
 * Reloads everything about the Librarian after a change on the server. Changed notes and fendles arrive through sync.
 */
export function refreshLibrarian(): Promise<void> {
  return queryClient.invalidateQueries({ queryKey: [LIBRARIAN_KEY] })
}
