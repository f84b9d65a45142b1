import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { queryOptions } from '@tanstack/react-query'
import { sharingApi } from '../../base/api/sharingApi'
import { TAB_QUERY_KEEP } from '../../base/frame/tabs/tabQueries'
import { requireSameAccount } from '../../base/library/phoneClient'
import { queryClient } from '../../base/library/queryClient'

const SHARING_KEY = 'sharing'

/** Always reloaded when a screen opens, because the server doesn't announce new invitations. */
const ASK_ALWAYS = { staleTime: 0, refetchOnMount: 'always', gcTime: TAB_QUERY_KEEP } as const

/** How often to ask for new invitations while a screen shows them. */
const WAITING_INTERVAL_MS = 30_000

/** Invitations that the person hasn't answered. */
export function waitingQuery(client: LibraryClient, { fendles }: { fendles: boolean }) {
  return queryOptions({
    ...ASK_ALWAYS,
    refetchInterval: WAITING_INTERVAL_MS,
    queryKey: [SHARING_KEY, client.userId, 'waiting', fendles],
    queryFn: async () => {
      const waiting = await sharingApi.waiting({ fendles })
      requireSameAccount(client)
      return waiting
    },
  })
}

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

export function reloadSharing(): void {
  void queryClient.invalidateQueries({ queryKey: [SHARING_KEY] })
}
