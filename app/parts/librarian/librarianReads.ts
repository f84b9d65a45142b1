import { queryClient } from '../../base/library/queryClient'

/** Begins the key of all that the app asks the server about the Librarian. */
export const LIBRARIAN_KEY = 'librarian'

/** Has all of it asked anew, after a change there. What became of notes and fendles comes by sync. */
export function refreshLibrarian(): Promise<void> {
  return queryClient.invalidateQueries({ queryKey: [LIBRARIAN_KEY] })
}
