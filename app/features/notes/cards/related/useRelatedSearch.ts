import { api } from '@fendles/app/base/api/api'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useQuery } from '@tanstack/react-query'

const ASK_AGAIN_MS = 8000
/** A large library is read on without anybody waiting for it. */
const MAX_ANSWERS = 6

/**
 * Has the server look for related notes where a note has none, and tells whether it still does. What
 * it finds comes with the library.
 */
export function useRelatedSearch(noteId: NoteId, { hasNone }: { hasNone: boolean }): boolean {
  const isAiOff = useAiConsent() === 'off'
  const { data: isLooking = false, isError } = useQuery({
    queryKey: ['related', noteId],
    queryFn: async ({ client, queryKey }) => {
      const { status } = await api.refreshRelated(noteId)
      const answers = client.getQueryState(queryKey)?.dataUpdateCount ?? 0
      return status === 'queued' && answers < MAX_ANSWERS
    },
    enabled: hasNone && !isAiOff,
    retry: false,
    staleTime: Number.POSITIVE_INFINITY,
    refetchInterval: ({ state }) => (state.data && !state.error ? ASK_AGAIN_MS : false),
  })
  return hasNone && isLooking && !isError
}
