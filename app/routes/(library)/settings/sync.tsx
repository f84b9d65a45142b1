import { SyncScreen } from '../../../features/sync/SyncScreen'

export default SyncScreen
