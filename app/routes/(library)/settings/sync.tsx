import { SyncScreen } from '@fendles/app/features/sync/SyncScreen'

export default SyncScreen
