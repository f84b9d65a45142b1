import { FendleBrowserScreen } from '@fendles/app/features/fendles/browser/FendleBrowserScreen'

export default FendleBrowserScreen
