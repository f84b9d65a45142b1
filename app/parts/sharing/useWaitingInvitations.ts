import { useQuery } from '@tanstack/react-query'
import { useTabSubscribed } from '../../base/frame/tabs/tabQueries'
import { queryClient } from '../../base/library/queryClient'
import { useClient } from '../../base/library/useClient'
import { reloadSharing, waitingQuery } from './sharingQueries'
import { useCanShareFendles, useSharingOn } from './useSharing'

/** Newest first. */
export function useWaitingInvitations() {
  const isOn = useSharingOn()
  const query = waitingQuery(useClient(), { fendles: useCanShareFendles() })
  const { data, isFetched, isError, refetch } = useQuery({
    ...query,
    enabled: isOn,
    subscribed: useTabSubscribed(),
  })
  return {
    isOn,
    invitations: (isOn && data) || [],
    isFetched: !isOn || isFetched,
    isError,
    refetch,
    answered(shareId: string): void {
      queryClient.setQueryData(query.queryKey, (waiting) =>
        waiting?.filter((invitation) => invitation.shareId !== shareId),
      )
      reloadSharing()
    },
  }
}
