import { api } from '@fendles/app/base/api/api'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useQuery } from '@tanstack/react-query'

const POLL_MS = 8000
/**
 * How many times to ask again after the first answer. The server may need much longer for a large library, but nobody
 * waits for that.
 */
const MAX_POLLS = 6

/**
 * Asks the server to find related notes if a note has none, and returns whether it is still looking. The results
 * arrive through sync.
 */
export function useRelatedSearch(noteId: NoteId, { hasNone }: { hasNone: boolean }): boolean {
  const isAiOff = useAiConsent() === 'off'
  const { data: isLooking = false, isError } = useQuery({
    queryKey: ['related', noteId],
    queryFn: async ({ client, queryKey }) => {
      const { status } = await api.refreshRelated(noteId)
      const earlierAnswers = client.getQueryState(queryKey)?.dataUpdateCount ?? 0
      return status === 'queued' && earlierAnswers < MAX_POLLS
    },
    enabled: hasNone && !isAiOff,
    retry: false,
    staleTime: Number.POSITIVE_INFINITY,
    refetchInterval: ({ state }) => (state.data && !state.error ? POLL_MS : false),
  })
  return hasNone && isLooking && !isError
}
