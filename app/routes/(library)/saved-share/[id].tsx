import { SavedShareScreen } from '../../../features/capture/intake/share-sheet/SavedShareScreen'

export default SavedShareScreen
