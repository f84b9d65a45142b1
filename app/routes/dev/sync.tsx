import { SyncPage } from '../../dev/SyncPage'

export default SyncPage
