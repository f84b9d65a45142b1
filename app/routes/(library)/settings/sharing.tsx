import { SharingSettingsScreen } from '../../../features/sharing/SharingSettingsScreen'

export default SharingSettingsScreen
