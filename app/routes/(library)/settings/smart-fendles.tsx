import { SmartFendlesScreen } from '../../../features/fendles/smart/SmartFendlesScreen'

export default SmartFendlesScreen
