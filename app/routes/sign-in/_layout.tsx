import { SignInLayout } from '../../account/sign-in/SignInLayout'

export default SignInLayout
