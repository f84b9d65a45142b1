import { SyncScreen } from '../../../sync/SyncScreen'

export default SyncScreen
