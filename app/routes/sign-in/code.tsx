import { CodeScreen } from '../../account/sign-in/CodeScreen'

export default CodeScreen
