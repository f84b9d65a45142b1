import { AppearanceScreen } from '../../../settings/appearance/AppearanceScreen'

export default AppearanceScreen
