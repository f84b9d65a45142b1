import { api } from '@fendles/app/base/api/api'
import type { NoteId } from '@fendles/core/ids/recordId'
import { skipToken, useQuery } from '@tanstack/react-query'

/** Asks the server to check whether a saved page still exists. The server ignores this if it has checked recently. */
export function useCheckPageExists(noteId: NoteId | null | undefined): void {
  useQuery({
    queryKey: ['pageOpened', noteId],
    queryFn: noteId ? () => api.pageOpened(noteId) : skipToken,
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
  })
}
