import { openInvitation } from '@fendles/app/base/frame/navigation/openInvitation'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { PlaceholderOrTrouble } from '@fendles/app/base/library/PlaceholderOrTrouble'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { useWaitingInvitations } from '@fendles/app/parts/sharing/useWaitingInvitations'
import { endedShareRead } from '@fendles/client/reads/sharing/endedShares'
import { canonicalFendleRead } from '@fendles/client/writes/notes/canonicalFendles'
import { removeOwnNotes } from '@fendles/client/writes/sharing/removeOwnNotes'
import type { FendleId } from '@fendles/core/ids/recordId'
import { lostFendleNotice } from '@fendles/core/sharing/endedSharing'
import { homeInvitationLine } from '@fendles/core/sharing/invitations'
import { EmptyState } from '@fendles/design'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { Redirect } from 'expo-router'

type Props = { fendleId: FendleId; isOnItsWay: boolean }

export function FendleNotHere({ fendleId, isOnItsWay }: Props) {
  const client = useClient()
  const { data: ends, isFetched } = useRead(endedShareRead(fendleId))
  const { data: canonical } = useRead(canonicalFendleRead(fendleId))
  const { invitations } = useWaitingInvitations()
  const invited = homeInvitationLine(invitations.filter(({ target }) => target.id === fendleId))
  // The same fendle was made on another device. The server has joined the two.
  if (canonical[0]) return <Redirect href={`/fendle/${canonical[0].value}`} />
  if (invited && !isOnItsWay) {
    const { kind } = invited.first.target
    const open = () => openInvitation(kind, invited.first.shareId)
    return (
      <EmptyState
        announce
        glyph={FendlesIcon}
        headline={invited.sentence}
        action={{ label: 'Open invitation', onPress: open }}
      />
    )
  }
  const [end] = ends
  if (end) {
    const { words, takeOffLabel } = lostFendleNotice(end)
    const takeOff = () => succeedsOrShowsError(client.write(removeOwnNotes, fendleId))
    return (
      <EmptyState
        announce
        glyph={FendlesIcon}
        headline={words}
        action={takeOffLabel ? { label: takeOffLabel, onPress: takeOff } : undefined}
        testID="fendle-ended"
      />
    )
  }
  if (isOnItsWay) {
    return (
      <PlaceholderOrTrouble>
        <EmptyState announce glyph={FendlesIcon} headline="Getting this fendle" />
      </PlaceholderOrTrouble>
    )
  }
  return (
    isFetched && (
      <EmptyState
        announce
        glyph={FendlesIcon}
        headline="You don’t have this fendle"
        line="It was deleted, or it isn’t shared with the address you are signed in with. Its owner can invite you."
      />
    )
  )
}
