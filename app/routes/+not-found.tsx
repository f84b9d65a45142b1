import { NotFoundScreen } from '../base/frame/NotFoundScreen'

export default NotFoundScreen
