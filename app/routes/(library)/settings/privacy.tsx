import { PrivacyScreen } from '@fendles/app/features/settings/privacy/PrivacyScreen'

export default PrivacyScreen
