import { EmailScreen } from '../../features/sign-in/EmailScreen'

export default EmailScreen
