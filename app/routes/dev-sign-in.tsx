import { DevSignInScreen } from '../features/sign-in/DevSignInScreen'

export default DevSignInScreen
