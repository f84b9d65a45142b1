import { CodeScreen } from '../../features/sign-in/CodeScreen'

export default CodeScreen
