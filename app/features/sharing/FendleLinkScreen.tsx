import type { FendleId } from '@fendles/core/ids/recordId'
import { Redirect } from 'expo-router'
import { WorkingView } from '../../base/library/WorkingView'
import { useWaitingInvitations } from '../../parts/sharing/useWaitingInvitations'

export function FendleLinkScreen({ fendleId }: { fendleId: FendleId }) {
  const { invitations, isFetched } = useWaitingInvitations()
  const invitation = invitations.find(({ target }) => target.id === fendleId)
  if (invitation) {
    const params = { shareId: invitation.shareId }
    return <Redirect href={{ pathname: '/fendle-invitation/[shareId]', params }} />
  }
  if (!isFetched) return <WorkingView phrase="Opening this fendle" />
  return <Redirect href={{ pathname: '/fendle/[id]', params: { id: fendleId } }} />
}
