import { FendleBrowserScreen } from '../../../features/fendles/browser/FendleBrowserScreen'

export default FendleBrowserScreen
