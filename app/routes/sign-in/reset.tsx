import { ResetScreen } from '../../features/sign-in/ResetScreen'

export default ResetScreen
