import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { SettingsChassis } from '../../parts/settings/SettingsChassis'
import { LeaveShared } from './LeaveShared'
import { SharedByMe } from './SharedByMe'

/** What the person shares with others, and what others share with them. */
export function SharingSettingsScreen() {
  return (
    <SettingsChassis title="Sharing">
      <FrameScroll>
        <SharedByMe />
        <LeaveShared />
      </FrameScroll>
    </SettingsChassis>
  )
}
