import { SharingSettingsScreen } from '@fendles/app/features/sharing/SharingSettingsScreen'

export default SharingSettingsScreen
