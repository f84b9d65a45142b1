import { whoseNoteOf, whoseNoteRead } from '@fendles/client/reads/sharing/whoseNote'
import { forgetEndedShare } from '@fendles/client/writes/sharing/forgetEndedShare'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { Invitation } from '@fendles/core/sharing/invitations'
import { SHARED_NOTE_WORDING } from '@fendles/core/sharing/sharedNoteWording'
import { EmptyState } from '@fendles/design'
import { EmailIcon, NotesKindIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { Redirect } from 'expo-router'
import { useState } from 'react'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { useLeaveIfInFront } from '../../base/frame/navigation/useLeaveIfInFront'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { useClient } from '../../base/library/useClient'
import { useFreshRead } from '../../base/library/useRead'
import { useWaitingInvitations } from '../../parts/sharing/useWaitingInvitations'
import { type Answer, InvitationCard } from './InvitationCard'

export function InvitationScreen({ shareId }: { shareId: string }) {
  const { invitations, isFetched, isError, refetch, answered } = useWaitingInvitations()
  const [accepted, setAccepted] = useState<Invitation | null>(null)
  // If the response to an answer gets lost, the invitation may no longer be waiting. It stays on the screen, because
  // the server accepts the same answer again.
  const [unconfirmed, setUnconfirmed] = useState<Invitation | null>(null)
  const leave = useLeaveIfInFront('/')
  const client = useClient()
  const invitation = invitations.find((waiting) => waiting.shareId === shareId) ?? unconfirmed

  async function finish(answeredInvitation: Invitation, answer: Answer): Promise<void> {
    if (answer === 'accept') {
      await succeedsOrShowsError(client.write(forgetEndedShare, answeredInvitation.target.id))
      setAccepted(answeredInvitation)
    } else leave()
    answered(shareId)
  }
  return (
    <ScreenFrame title="Invitation" back="/">
      <FrameScroll>
        {accepted && <AcceptedInvitation invitation={accepted} />}
        {!accepted && invitation && (
          <InvitationCard
            invitation={invitation}
            onAnswered={(answer) => void finish(invitation, answer)}
            onFailed={({ kind }) => setUnconfirmed(kind === 'offline' ? invitation : null)}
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

function AcceptedInvitation({ invitation: { target } }: { invitation: Invitation }) {
  if (target.kind === 'note') return <ArrivingNote noteId={target.id} />
  const params = { id: target.id, arriving: '1' }
  return <Redirect href={{ pathname: '/fendle/[id]', params }} />
}

/** Waits until the note has been downloaded. Until then, its page would say that the note isn't on this device. */
function ArrivingNote({ noteId }: { noteId: NoteId }) {
  const { userId } = useClient()
  const rows = useFreshRead(userId && whoseNoteRead(noteId, userId))
  const kind = rows && whoseNoteOf(rows, { isComplete: false }).kind
  const [first, setFirst] = useState(kind)
  if (first === null && kind !== null) setFirst(kind)
  // If the first state is "ended", it describes an earlier share of this note, so keep waiting. If the state changes to
  // "ended" later, the new share has ended. The note's page explains that.
  const hasEnded = kind === 'ended' && first !== null && first !== 'ended'
  if (kind === 'shared' || hasEnded)
    return <Redirect href={{ pathname: '/note/[id]', params: { id: noteId } }} />
  return <EmptyState glyph={NotesKindIcon} headline={SHARED_NOTE_WORDING.gettingThisNote} />
}
