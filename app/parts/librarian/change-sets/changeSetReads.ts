import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { queryClient } from '@fendles/app/base/library/queryClient'
import { useClient } from '@fendles/app/base/library/useClient'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { ChangeSetDetail } from '@fendles/core/wire/librarian'
import { queryOptions, useQuery } from '@tanstack/react-query'
import { LIBRARIAN_KEY } from '../librarianReads'
import { changeSetsApi } from './changeSetsApi'

/** How often a change set is read again while a run does what was accepted of it. */
const FOLLOW_MS = 3000

/** One change set with all its acts. Null asks for none. */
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
    // Another device may have decided a moment ago, so whoever opens it sees it as it is now.
    staleTime: 0,
    refetchInterval: ({ state }) => (state.data?.changeSet.accepted.length ? FOLLOW_MS : false),
  })
}

/** Keeps what the server answered to a decision, so that nobody sees the acts as they were before. */
export function keepChangeSet(client: LibraryClient, detail: ChangeSetDetail): void {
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
