import { PrivacyScreen } from '../../../features/settings/privacy/PrivacyScreen'

export default PrivacyScreen
