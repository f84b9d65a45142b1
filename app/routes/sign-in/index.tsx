import { WelcomeScreen } from '../../account/sign-in/WelcomeScreen'

export default WelcomeScreen
