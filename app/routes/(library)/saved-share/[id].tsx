import { SavedShareScreen } from '../../../intake/share-sheet/SavedShareScreen'

export default SavedShareScreen
