import { ResetScreen } from '../../account/sign-in/ResetScreen'

export default ResetScreen
