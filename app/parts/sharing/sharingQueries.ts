import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { queryOptions } from '@tanstack/react-query'
import { sharingApi } from '../../base/api/sharingApi'
import { TAB_QUERY_KEEP } from '../../base/frame/tabs/tabQueries'
import { requireSameAccount } from '../../base/library/phoneClient'
import { queryClient } from '../../base/library/queryClient'

const SHARING_KEY = 'sharing'

/**
 * Reloaded when a screen opens, and regularly while one is open, because the server doesn't announce new invitations or
 * their answers.
 */
const ASK_ALWAYS = {
  staleTime: 0,
  refetchOnMount: 'always',
  refetchInterval: 30_000,
  gcTime: TAB_QUERY_KEEP,
} as const

/** Invitations that the person hasn't answered. */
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
