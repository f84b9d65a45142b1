import { EmailScreen } from '../../account/sign-in/EmailScreen'

export default EmailScreen
