import { CaptureScreen } from '../../capture/composer/CaptureScreen'

export default CaptureScreen
