import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { queryOptions } from '@tanstack/react-query'
import { sharingApi } from '../../base/api/sharingApi'
import { TAB_QUERY_KEEP } from '../../base/frame/tabs/tabQueries'
import { requireSameAccount } from '../../base/library/phoneClient'
import { queryClient } from '../../base/library/queryClient'

const SHARING_KEY = 'sharing'

/** Nothing tells of a new invitation, so each screen with them asks again. */
const ASK_ALWAYS = { staleTime: 0, refetchOnMount: 'always', gcTime: TAB_QUERY_KEEP } as const

/** The invitations that wait for the person's answer. */
export function waitingQuery(client: LibraryClient, { fendles }: { fendles: boolean }) {
  return queryOptions({
    ...ASK_ALWAYS,
    queryKey: [SHARING_KEY, client.userId, 'waiting', fendles],
    queryFn: async () => {
      const waiting = await sharingApi.waiting({ fendles })
      requireSameAccount(client)
      return waiting
    },
  })
}

/** What the person shares with others. */
export function sharedByMeQuery(client: LibraryClient) {
  return queryOptions({
    ...ASK_ALWAYS,
    queryKey: [SHARING_KEY, client.userId, 'by-me'],
    queryFn: async () => {
      const shared = await sharingApi.byMe()
      requireSameAccount(client)
      return shared
    },
  })
}

/** Has screens show what became of a change. */
export function askSharingAgain(): void {
  void queryClient.invalidateQueries({ queryKey: [SHARING_KEY] })
}
