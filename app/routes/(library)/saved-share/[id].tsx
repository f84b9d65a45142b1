import { SavedShareScreen } from '@fendles/app/features/capture/intake/share-sheet/SavedShareScreen'

export default SavedShareScreen
