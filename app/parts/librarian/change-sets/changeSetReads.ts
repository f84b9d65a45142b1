import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { queryClient } from '@fendles/app/base/library/queryClient'
import { useClient } from '@fendles/app/base/library/useClient'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { ChangeSetDetail } from '@fendles/core/wire/librarian'
import { queryOptions, useQuery } from '@tanstack/react-query'
import { LIBRARIAN_KEY } from '../librarianReads'
import { changeSetsApi } from './changeSetsApi'

/** How often a change set is reloaded while its accepted changes are being applied. */
const RELOAD_INTERVAL_MS = 3000

export function useChangeSet(id: string | null) {
  return useQuery({ ...changeSetQuery(useClient(), id ?? ''), enabled: id !== null })
}

export function changeSetQuery(client: LibraryClient, id: string) {
  return queryOptions({
    queryKey: changeSetKey(client, id),
    queryFn: async () => {
      const detail = await changeSetsApi.read(id)
      requireSameAccount(client)
      return detail
    },
    // Always stale, because another device may have just made a decision.
    staleTime: 0,
    refetchInterval: ({ state }) =>
      state.data?.changeSet.accepted.length ? RELOAD_INTERVAL_MS : false,
  })
}

/** Stores the server's response to a decision, so that the old state isn't shown again. */
export function cacheChangeSet(client: LibraryClient, detail: ChangeSetDetail): void {
  requireSameAccount(client)
  const { changeSet, actions } = detail
  queryClient.setQueryData(changeSetKey(client, changeSet.id), { changeSet, actions })
}

const changeSetKey = ({ userId }: LibraryClient, id: string) => [
  LIBRARIAN_KEY,
  userId,
  'change-sets',
  id,
]
