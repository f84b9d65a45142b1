import { openInvitation } from '@fendles/app/base/frame/navigation/openInvitation'
import { returnToPage } from '@fendles/app/base/frame/navigation/openPage'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { combineReads } from '@fendles/app/base/library/combineReads'
import { PlaceholderOrTrouble } from '@fendles/app/base/library/PlaceholderOrTrouble'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { useWaitingInvitations } from '@fendles/app/parts/sharing/useWaitingInvitations'
import { deletedFendleRead } from '@fendles/client/reads/fendles/fendleDeletes'
import { endedShareRead } from '@fendles/client/reads/sharing/endedShares'
import { canonicalFendleRead } from '@fendles/client/writes/notes/canonicalFendles'
import { removeOwnNotes } from '@fendles/client/writes/sharing/removeOwnNotes'
import type { FendleId } from '@fendles/core/ids/recordId'
import { lostFendleNotice } from '@fendles/core/sharing/endedSharing'
import { homeInvitationLine } from '@fendles/core/sharing/invitations'
import { EmptyState } from '@fendles/design'
import { DeleteIcon, FendlesIcon } from '@fendles/design/glyphs/icons'
import { Redirect } from 'expo-router'

type Props = { fendleId: FendleId; isOnItsWay: boolean }

export function FendleNotHere({ fendleId, isOnItsWay }: Props) {
  const client = useClient()
  const ended = useRead(endedShareRead(fendleId))
  const canonical = useRead(canonicalFendleRead(fendleId))
  const deleted = useRead(deletedFendleRead(fendleId))
  const { invitations } = useWaitingInvitations()
  const invited = homeInvitationLine(invitations.filter(({ target }) => target.id === fendleId))
  // The same fendle was made on another device. The server has joined the two.
  const [kept] = canonical.data
  if (kept) return <Redirect href={`/fendle/${kept.value}`} />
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
  const [end] = ended.data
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
  if (!combineReads(ended, canonical, deleted).isFetched) return null
  const [own] = deleted.data
  if (own) {
    return (
      <EmptyState
        announce
        glyph={DeleteIcon}
        headline={`“${own.name}” was deleted`}
        line="Its notes are kept."
        action={{ label: 'Go to Fendles', onPress: () => returnToPage('/fendles') }}
      />
    )
  }
  return (
    <EmptyState
      announce
      glyph={FendlesIcon}
      headline="You don’t have this fendle"
      line="It was deleted, or it isn’t shared with the address you are signed in with. Its owner can invite you."
    />
  )
}
