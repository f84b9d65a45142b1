import { SharedWithMeScreen } from '../../features/sharing/SharedWithMeScreen'

export default SharedWithMeScreen
