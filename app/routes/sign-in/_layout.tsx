import { SignInLayout } from '../../features/sign-in/SignInLayout'

export default SignInLayout
