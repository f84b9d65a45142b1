import { BackgroundScreen } from '@fendles/app/features/settings/appearance/BackgroundScreen'

export default BackgroundScreen
