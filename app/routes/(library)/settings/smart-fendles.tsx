import { SmartFendleListScreen } from '@fendles/app/features/fendles/smart/SmartFendleListScreen'

export default SmartFendleListScreen
