import type { FendleId } from '@fendles/core/ids/recordId'
import { Redirect } from 'expo-router'
import { WorkingView } from '../../base/library/WorkingView'
import { useEveryFendle } from '../../parts/sharing/everyFendle'
import { useWaitingInvitations } from '../../parts/sharing/useWaitingInvitations'

export function FendleLinkScreen({ fendleId }: { fendleId: FendleId }) {
  // The server may take long to answer, so don't wait for it if the fendle is on this device.
  const isHere = useEveryFendle().data.byId.has(fendleId)
  const { invitations, isFetched } = useWaitingInvitations()
  const invitation = invitations.find(({ target }) => target.id === fendleId)
  if (invitation && !isHere) {
    const params = { shareId: invitation.shareId }
    return <Redirect href={{ pathname: '/fendle-invitation/[shareId]', params }} />
  }
  if (!isFetched && !isHere) return <WorkingView phrase="Opening this fendle" />
  return <Redirect href={{ pathname: '/fendle/[id]', params: { id: fendleId } }} />
}
