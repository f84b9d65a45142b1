import { FendleBrowserScreen } from '../../../fendles/browser/FendleBrowserScreen'

export default FendleBrowserScreen
