import { ShareScreen } from '../../intake/ShareScreen'

export default ShareScreen
