import { COULD_NOT_LOAD_SHARED_NOTES, sharedWithMeStatus } from '@fendles/core/sharing/invitations'
import { ACTION } from '@fendles/core/wording/action'
import { EmptyState } from '@fendles/design'
import { UserIcon } from '@fendles/design/glyphs/icons'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { useStatus } from '../../base/library/useClient'
import { SettingsPage } from '../../parts/settings/SettingsPage'
import { SharedWithMeList } from '../../parts/sharing/SharedWithMeList'
import { useSharedWithMe } from '../../parts/sharing/useSharedWithMe'
import { useWaitingInvitations } from '../../parts/sharing/useWaitingInvitations'
import { WaitingInvitations } from '../../parts/sharing/WaitingInvitations'

export function SharedWithMeScreen() {
  return (
    <SettingsPage title="Shared with me" eyebrow="FENDLES ›" back="/fendles" tab="fendles">
      <FrameScroll>
        <SharedWithMe />
      </FrameScroll>
    </SettingsPage>
  )
}

function SharedWithMe() {
  const { invitations } = useWaitingInvitations()
  const { fendles, notes, isFetched, isError, refetch } = useSharedWithMe()
  const { firstLoadComplete } = useStatus()
  const status = sharedWithMeStatus({
    readFailed: isError,
    sharedCount: fendles.length + notes.length,
    waitingCount: invitations.length,
    downloadComplete: firstLoadComplete,
  })
  if (status === 'failed') {
    return (
      <EmptyState
        glyph={UserIcon}
        headline={COULD_NOT_LOAD_SHARED_NOTES}
        action={{ label: ACTION.tryAgain, onPress: refetch }}
      />
    )
  }
  if (status === 'getting')
    return <EmptyState glyph={UserIcon} headline="Loading what’s shared with you" />
  if (status === 'empty')
    return (
      isFetched && (
        <EmptyState
          glyph={UserIcon}
          headline="Nothing is shared with you"
          line="Notes and fendles that others share with you appear here."
        />
      )
    )
  return (
    <>
      <WaitingInvitations invitations={invitations} />
      <SharedWithMeList fendles={fendles} notes={notes} />
    </>
  )
}
