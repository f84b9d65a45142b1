import { AppearanceScreen } from '@fendles/app/features/settings/appearance/AppearanceScreen'

export default AppearanceScreen
