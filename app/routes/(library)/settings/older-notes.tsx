import { OlderNotesScreen } from '../../../features/older-notes/OlderNotesScreen'

export default OlderNotesScreen
