import { api } from '@fendles/app/base/api/api'
import type { NoteId } from '@fendles/core/ids/recordId'
import { skipToken, useQuery } from '@tanstack/react-query'

/** Lets the server notice that a saved page has gone. It looks only if it hasn't for long. */
export function useLookAtPage(noteId: NoteId | null | undefined): void {
  useQuery({
    queryKey: ['pageOpened', noteId],
    queryFn: noteId ? () => api.pageOpened(noteId) : skipToken,
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
  })
}
