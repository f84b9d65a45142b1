import { DevLayout } from '@fendles/app/root/DevLayout'

export default DevLayout
