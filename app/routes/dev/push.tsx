import { PushPage } from '../../dev/PushPage'

export default PushPage
