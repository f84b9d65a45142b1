import { SmartFendlesScreen } from '../../../fendles/smart/SmartFendlesScreen'

export default SmartFendlesScreen
