import { ShareScreen } from '../../features/capture/intake/ShareScreen'

export default ShareScreen
