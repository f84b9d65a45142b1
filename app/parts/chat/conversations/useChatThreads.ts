import { useTabSubscribed } from '@fendles/app/base/frame/tabs/tabQueries'
import { useClient } from '@fendles/app/base/library/useClient'
import { useQuery } from '@tanstack/react-query'
import { chatThreadsQuery } from './chatReads'
import { useThreadsBeingDeleted } from './deleteConversation'

export function useChatThreads() {
  const beingDeleted = useThreadsBeingDeleted()
  const query = { ...chatThreadsQuery(useClient()), subscribed: useTabSubscribed() }
  const { data, isLoading, isError, refetch } = useQuery(query)
  return {
    threads: data?.filter(({ id }) => !beingDeleted.has(id)),
    isLoading,
    isError,
    readAgain: () => void refetch(),
  }
}
