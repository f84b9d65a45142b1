import { useMoment } from '@fendles/app/base/dates/useMoment'
import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { useClient } from '@fendles/app/base/library/useClient'
import { LIBRARIAN_KEY } from '@fendles/app/parts/librarian/librarianReads'
import { agentRunsApi } from '@fendles/app/parts/librarian/runs/agentRunsApi'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import {
  infiniteQueryOptions,
  queryOptions,
  useInfiniteQuery,
  useQuery,
} from '@tanstack/react-query'
import { changeDays } from './changeDays'

export function useChanges() {
  const client = useClient()
  const activity = useInfiniteQuery(activityQuery(client))
  const merges = useQuery(mergesQuery(client))
  const moment = useMoment()
  const changes = activity.data?.pages.flatMap(({ entries }) => entries) ?? []
  // Shown together, because rows that move could make the person undo the wrong change.
  const isPending = activity.isPending || merges.isPending
  const oldest = changes.at(-1)
  const mergesSince = activity.hasNextPage && oldest ? (oldest.appliedAt ?? oldest.createdAt) : ''
  return {
    days: isPending ? [] : changeDays({ changes, merges: merges.data ?? [], mergesSince }, moment),
    isRead: activity.isSuccess && merges.isSuccess,
    isError: activity.isError || merges.isError,
    readMore() {
      if (activity.hasNextPage && !activity.isFetching) void activity.fetchNextPage()
    },
    refetch() {
      void activity.refetch()
      void merges.refetch()
    },
  }
}

function activityQuery(client: LibraryClient) {
  return infiniteQueryOptions({
    queryKey: [LIBRARIAN_KEY, client.userId, 'activity'],
    queryFn: async ({ pageParam }) => {
      const page = await agentRunsApi.activity(pageParam)
      requireSameAccount(client)
      return page
    },
    initialPageParam: undefined as string | undefined,
    getNextPageParam: ({ hasMore, nextCursor }) => (hasMore && nextCursor) || undefined,
  })
}

function mergesQuery(client: LibraryClient) {
  return queryOptions({
    queryKey: [LIBRARIAN_KEY, client.userId, 'merges'],
    queryFn: async () => {
      // Send local changes first, because a merge accepted a moment ago may not have been sent yet.
      await client.send()
      const { merges } = await agentRunsApi.acceptedMerges()
      requireSameAccount(client)
      return merges
    },
  })
}
