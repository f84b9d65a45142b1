import { SettingsScreen } from '@fendles/app/features/settings/SettingsScreen'
import { settingsSections } from '@fendles/app/root/settingsSections'

export default function SettingsRoute() {
  return <SettingsScreen sections={settingsSections} />
}
