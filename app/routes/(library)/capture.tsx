import { CaptureLinkScreen } from '../../intake/CaptureLinkScreen'

export default CaptureLinkScreen
