import { TAB_QUERY_KEEP, useTabSubscribed } from '@fendles/app/base/frame/tabs/tabQueries'
import { requireSameAccount } from '@fendles/app/base/library/phoneClient'
import { useClient } from '@fendles/app/base/library/useClient'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { queryOptions, useQuery } from '@tanstack/react-query'
import { changeSetsApi } from '../change-sets/changeSetsApi'
import { LIBRARIAN_KEY } from '../librarianReads'
import { useFollowedLibrarian } from '../useFollowedLibrarian'

/** The proposals that are kept on the server. */
export function useOpenChangeSets() {
  useFollowedLibrarian()
  return useQuery({ ...openChangeSetsQuery(useClient()), subscribed: useTabSubscribed() })
}

function openChangeSetsQuery(client: LibraryClient) {
  return queryOptions({
    queryKey: [LIBRARIAN_KEY, client.userId, 'change-sets', 'open'],
    queryFn: async () => {
      const { changeSets } = await changeSetsApi.list()
      requireSameAccount(client)
      return changeSets
    },
    gcTime: TAB_QUERY_KEEP,
  })
}
