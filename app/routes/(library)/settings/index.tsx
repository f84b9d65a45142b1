import { SettingsScreen } from '../../../features/settings/SettingsScreen'
import { settingsSections } from '../../../root/settingsSections'

export default function SettingsRoute() {
  return <SettingsScreen sections={settingsSections} />
}
