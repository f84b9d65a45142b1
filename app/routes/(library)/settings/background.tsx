import { AppearanceScreen } from '../../../features/settings/appearance/AppearanceScreen'

export default AppearanceScreen
