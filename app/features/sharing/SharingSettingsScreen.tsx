import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { SettingsChassis } from '../../parts/settings/SettingsChassis'
import { LeaveShared } from './LeaveShared'
import { SharedByMe } from './SharedByMe'

/** Who has what of the person's, and what they have of others. */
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
