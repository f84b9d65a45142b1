import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { SettingsPage } from '../../parts/settings/SettingsPage'
import { LeaveShared } from './LeaveShared'
import { SharedByMe } from './SharedByMe'

/** What the person shares with others, and what others share with them. */
export function SharingSettingsScreen() {
  return (
    <SettingsPage title="Sharing">
      <FrameScroll>
        <SharedByMe />
        <LeaveShared />
      </FrameScroll>
    </SettingsPage>
  )
}
