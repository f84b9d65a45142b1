import { PrivacyScreen } from '../../../person/PrivacyScreen'

export default PrivacyScreen
