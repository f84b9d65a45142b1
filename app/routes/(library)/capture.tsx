import { CaptureLinkScreen } from '../../features/capture/intake/CaptureLinkScreen'

export default CaptureLinkScreen
