import { DevLayout } from '../../root/DevLayout'

export default DevLayout
