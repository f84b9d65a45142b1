import type { Invitation } from '@fendles/core/sharing/invitations'
import { EmptyState } from '@fendles/design'
import { EmailIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useState } from 'react'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { useWaitingInvitations } from '../../parts/sharing/useWaitingInvitations'
import { AcceptedInvitation } from './AcceptedInvitation'
import { type Answer, InvitationCard } from './InvitationCard'

export function InvitationScreen({ shareId }: { shareId: string }) {
  const { invitations, isFetched, isError, refetch, answered } = useWaitingInvitations()
  const [accepted, setAccepted] = useState<Invitation | null>(null)
  const invitation = invitations.find((waiting) => waiting.shareId === shareId)

  function finish(answeredInvitation: Invitation, answer: Answer): void {
    if (answer === 'accept') setAccepted(answeredInvitation)
    else leaveScreen('/')
    answered(shareId)
  }
  return (
    <ScreenFrame title="Invitation" back="/">
      <FrameScroll>
        {accepted && <AcceptedInvitation invitation={accepted} />}
        {!accepted && invitation && (
          <InvitationCard
            invitation={invitation}
            onAnswered={(answer) => finish(invitation, answer)}
          />
        )}
        {!accepted && !invitation && isError && (
          <CouldNotRead glyph={EmailIcon} object="that invitation" onRetry={refetch} />
        )}
        {!accepted && !invitation && !isError && isFetched && <NotWaiting />}
      </FrameScroll>
    </ScreenFrame>
  )
}

function NotWaiting() {
  return (
    <EmptyState
      glyph={EmailIcon}
      headline="This invitation is no longer waiting"
      line="It was answered or withdrawn, or it was sent to a different email address than the one you’re signed in with."
    />
  )
}
