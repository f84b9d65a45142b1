import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { SettingsPage } from '../../parts/settings/SettingsPage'
import { LeaveShared } from './LeaveShared'
import { SharedByMe } from './SharedByMe'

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
