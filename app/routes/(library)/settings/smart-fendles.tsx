import { SmartFendlesScreen } from '@fendles/app/features/fendles/smart/SmartFendlesScreen'

export default SmartFendlesScreen
