import { useQuery } from '@tanstack/react-query'
import { useTabSubscribed } from '../../base/frame/tabs/tabQueries'
import { queryClient } from '../../base/library/queryClient'
import { useClient } from '../../base/library/useClient'
import { askSharingAgain, waitingQuery } from './sharingQueries'
import { useFendlesOn, useSharingOn } from './useSharing'

/** What others want to share with the person, the newest first. */
export function useWaitingInvitations() {
  const isOn = useSharingOn()
  const query = waitingQuery(useClient(), { fendles: useFendlesOn() })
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
    /** Takes one away that the person has answered. */
    answered(shareId: string): void {
      queryClient.setQueryData(query.queryKey, (waiting) =>
        waiting?.filter((invitation) => invitation.shareId !== shareId),
      )
      askSharingAgain()
    },
  }
}
