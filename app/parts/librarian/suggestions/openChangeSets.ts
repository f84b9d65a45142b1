import { TAB_QUERY_KEEP, useTabSubscribed } from '@fendles/app/base/frame/tabs/tabQueries'
import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { queryClient } from '@fendles/app/base/library/queryClient'
import { useClient } from '@fendles/app/base/library/useClient'
import { useReloadAfterSync } from '@fendles/app/base/library/useReloadAfterSync'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { ChangeSetSummary } from '@fendles/core/wire/librarian'
import { queryOptions, useQuery } from '@tanstack/react-query'
import { changeSetsApi } from '../change-sets/changeSetsApi'
import { LIBRARIAN_KEY } from '../librarianReads'

/**
 * Change sets that need a decision or are being applied. Also includes the latest one that the
 * Librarian applied by itself in the past day.
 */
export function useOpenChangeSets() {
  useReloadAfterSync(LIBRARIAN_KEY)
  return useQuery({ ...openChangeSetsQuery(useClient()), subscribed: useTabSubscribed() })
}

/** Reduces the number of open suggestions immediately, because the server may take a while to confirm a decision. */
export function countAsDecided(
  client: LibraryClient,
  { changeSetId, actionIds }: { changeSetId: string; actionIds?: readonly string[] },
): void {
  queryClient.setQueryData<ChangeSetSummary[]>(openSetsKey(client), (sets) =>
    sets?.map((set) => {
      if (set.id !== changeSetId || set.openActionCount === null) return set
      const decided = actionIds?.length ?? set.openActionCount
      return { ...set, openActionCount: Math.max(0, set.openActionCount - decided) }
    }),
  )
}

const openSetsKey = ({ userId }: LibraryClient) => [LIBRARIAN_KEY, userId, 'change-sets', 'open']

function openChangeSetsQuery(client: LibraryClient) {
  return queryOptions({
    queryKey: openSetsKey(client),
    queryFn: async () => {
      const { changeSets } = await changeSetsApi.list()
      requireSameAccount(client)
      return changeSets
    },
    gcTime: TAB_QUERY_KEEP,
  })
}
