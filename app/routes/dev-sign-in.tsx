import { DevSignInScreen } from '../account/DevSignInScreen'

export default DevSignInScreen
