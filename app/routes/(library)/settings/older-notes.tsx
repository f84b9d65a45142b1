import { OlderNotesScreen } from '@fendles/app/features/older-notes/OlderNotesScreen'

export default OlderNotesScreen
